/*
 * Checks the starter workspace and the templates for sound references: pages linked from their
 * parents, cells and views that name existing columns, and relations paired in both directions. A
 * few page rules are tried as well.
 */
import { expect, test } from "vitest";
import { findDatabaseBlock } from "../blocks/databases.ts";
import { isFullWidth, isPasswordLocked, linkedPageIds, parseRowPageId } from "../pageRules.ts";
import type { Block, DatabaseBlock, Page } from "../records.ts";
import { page, paragraph } from "../workspaceFixture.ts";
import { createStarterWorkspace } from "./starterWorkspace.ts";
import { createFromTemplate, templateCatalog } from "./templates.ts";

const databasesOf = (pages: Page[]) =>
  pages.flatMap((one) => one.blocks.filter((block): block is DatabaseBlock => block.type === "database"));

test("the starter holds nine pages, each linked from its parent", () => {
  const { pages, rootPageIds } = createStarterWorkspace();
  // Home, quick notes, projects with its three sub-pages, launch, reading list and archive.
  expect(Object.keys(pages)).toHaveLength(9);
  expect(rootPageIds.every((id) => pages[id]?.parentId === null)).toBe(true);
  for (const child of Object.values(pages)) {
    const parent = child.parentId ? pages[child.parentId] : undefined;
    if (parent) expect(linkedPageIds(parent.blocks).has(child.id)).toBe(true);
  }
  // The home page is written without a link to its sub-page, so this block must come from
  // healPageLinks.
  expect(pages.page_home?.blocks.at(-1)).toMatchObject({ type: "page", pageId: "page_quick" });
});

test.each(templateCatalog.map((entry) => entry.kind))("the template %s makes sound pages", (kind) => {
  const pages = createFromTemplate(kind, "parent");
  expect(pages[0]?.parentId).toBe("parent");
  for (const database of databasesOf(pages)) {
    const ids = database.columns.map((column) => column.id);
    for (const row of database.rows) for (const id of Object.keys(row.cells)) expect(ids).toContain(id);
    for (const id of [database.boardColumnId, database.calendarColumnId, database.sort?.columnId]) {
      if (id) expect(ids).toContain(id);
    }
    for (const column of database.columns) {
      if (column.type !== "relation") continue;
      const other = findDatabaseBlock(
        pages.flatMap((one) => one.blocks),
        column.relationDatabaseId ?? "",
      );
      const pair = other?.columns.find((candidate) => candidate.id === column.relationPairColumnId);
      expect(pair).toMatchObject({ relationDatabaseId: database.id, relationPairColumnId: column.id });
      // Looks from the other side: the first row here must appear among the rows linked back. For
      // Projects that means a task whose Project cell holds the first project.
      const related = other?.rows.flatMap((row) => row.cells[pair?.id ?? ""]);
      expect(related).toContain(database.rows[0]?.id);
      // Ends after the first relation column, so in Projects the pair with Tasks is checked, not
      // those with Meetings and Docs.
      break;
    }
  }
});

test("an unknown template makes nothing", () => {
  // An object literal inherits toString, so a bare lookup would find a function here.
  expect(createFromTemplate("toString", null)).toEqual([]);
});

test("page rules", () => {
  expect(parseRowPageId("row:a:b")).toEqual({ databaseId: "a", rowId: "b" });
  expect([parseRowPageId("row:a:b:c"), parseRowPageId("row::b")]).toEqual([null, null]);
  const database = databasesOf(createFromTemplate("database", null))[0] as Block;
  expect(isFullWidth(page("p", [database, paragraph("x", "")]))).toBe(true);
  expect(isFullWidth(page("p", [database, paragraph("x")]))).toBe(false);
  // Two pages that are each other's parent: a walk up the parents must come to an end.
  const ring = { a: page("a", [], { parentId: "b" }), b: page("b", [], { parentId: "a" }) };
  expect(isPasswordLocked(ring, ring.a)).toBe(false);
});
