/*
 * Covers pages that arrive while their ids are free, because the originals lie in the trash, and
 * while they are taken, because the originals live again; a template is the case beside these.
 * They share one frozen workspace, so an operation that wrote into it would throw.
 */
import { expect, test } from "vitest";
import { indexDatabases } from "../../model/databaseIndex.ts";
import { moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import { withDescendants } from "../../model/pageTree.ts";
import type { Block, DatabaseBlock, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { addArrivingPages } from "./addArrivingPages.ts";

const database = {
  id: "database_1",
  type: "database",
  title: "Guests",
  view: "table",
  columns: [{ id: "col_1", name: "Name", type: "text", width: 100 }],
  rows: [{ id: "row_1", cells: { col_1: "Omar" }, blocks: [paragraph("block_row")] }],
} as unknown as DatabaseBlock;
const view = { id: "view_1", type: "view", databaseId: "database_1", layout: { id: "view_2" } } as Block;
/**
 * Links cross in both directions: page_trip has a link block to page_list, whose view and mentions
 * point back at page_trip, its database and a row.
 */
const home = deepFreeze(
  workspace([
    page("page_trip", [{ id: "page-link_1", type: "page", pageId: "page_list" }, database]),
    page(
      "page_list",
      [view, paragraph("block_1", "See @[page:page_trip|Trip], @[row:database_1:row_1|Omar]")],
      {
        parentId: "page_trip",
      },
    ),
    page("page_other", [paragraph("block_2")]),
  ]),
);
const packed = (from: Workspace) => withDescendants(from.pages, "page_trip");

test("pages arrive with their ids at the end, and what was moved away leaves the trash when it returns", () => {
  // Pages in the trash do not count as living, so no id clashes and the result equals the original
  // pages.
  const [next, root] = addArrivingPages(moveToTrash(home, "page_trip"), packed(home));
  expect(root.id).toBe("page_trip");
  expect(next.pages).toEqual(home.pages);
  expect(next.rootPageIds).toEqual(["page_other", "page_trip"]);
  expect([next.trash, next.recents]).toEqual([[], ["page_trip"]]);
});

test("a template joins no page tree", () => {
  const [next] = addArrivingPages(home, [page("page_new", [], { template: true })]);
  expect(next.rootPageIds).toEqual(home.rootPageIds);
});

test("pages that live here already stay as they are, beside those that arrive", () => {
  const restored = restoreFromTrash(moveToTrash(home, "page_trip"), "page_trip");
  const [next, root] = addArrivingPages(restored, packed(home));
  expect(next.pages).toMatchObject(restored.pages);
  expect(Object.keys(next.pages)).toHaveLength(5);
  expect(next.rootPageIds.at(-1)).toBe(root.id);

  const child = Object.values(next.pages).find(({ parentId }) => parentId === root.id);
  const databases = [...indexDatabases(next.pages).values()];
  const arrived = databases.find(({ pageId }) => pageId === root.id)?.block;
  expect(databases).toHaveLength(2);
  expect(root.blocks[0]).toMatchObject({ pageId: child?.id });
  expect(child?.blocks[0]).toMatchObject({ databaseId: arrived?.id });
  // Inside a mention just the renewed ids change: `page_trip` is replaced, while `page`, `Trip`
  // and `Omar` have no new id and stay.
  expect(child?.blocks[1]).toMatchObject({
    content: `See @[page:${root.id}|Trip], @[row:${arrived?.id}:${arrived?.rows[0]?.id}|Omar]`,
  });
  // Database columns and the view's layout keep their ids, so both copies share them and the
  // pattern skips them. `pageId` and `databaseId` do not match, as the quote must stand right
  // before `id`.
  const ids = JSON.stringify(next.pages).match(/"id":"(?!col_|view_2)[^"]+"/g) ?? [];
  expect(new Set(ids).size).toBe(ids.length);
});
