/*
 * Runs each of five database edits along three roads into the workspace and expects the same
 * result from all of them: the changed page, the pages that went to the trash, and whether the
 * step counts as a text edit. A last test covers edits that change nothing.
 */
import { expect, test } from "vitest";
import { updateDatabaseBlock } from "../../model/blocks/databases.ts";
import { createColumn, createDatabase } from "../../model/constructors.ts";
import { changeBlock } from "../../model/operations/changeBlock.ts";
import { changePage, type PageChange } from "../../model/operations/changePages.ts";
import { updateDatabase } from "../../model/operations/databases.ts";
import type { Block, DatabaseBlock, Workspace } from "../../model/records.ts";
import { deepFreeze, page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { isTextEdit } from "./workspaceChanges.ts";

/**
 * Stands on the page of the first row and is the link to page "sub", so an edit that removes it,
 * or its whole row, sends "sub" to the trash.
 */
const link: Block = { id: "link", type: "page", pageId: "sub" };
const database: DatabaseBlock = {
  ...createDatabase("Tasks", [createColumn("Name", "text")], "table"),
  rows: [
    { id: "r1", cells: { name: "One" }, blocks: [paragraph("words"), link] },
    { id: "r2", cells: { name: "Two" } },
  ],
};
/**
 * Frozen because all cases share it: an edit that wrote into it would throw instead of spoiling
 * the next case.
 */
const start = deepFreeze(workspace([page("home", [database]), page("sub", [], { parentId: "home" })]));

type Edit = (database: DatabaseBlock) => DatabaseBlock;

/** The ways on which an edit of a database, or of the page of one of its rows, reaches the workspace. */
const roads: Record<string, (current: Workspace, edit: Edit) => PageChange> = {
  "the page": (current, edit) => {
    const shown = current.pages.home ?? page("gone");
    const edited = { ...shown, blocks: updateDatabaseBlock(shown.blocks, database.id, edit) };
    return changePage(current, "home", () => edited, 5);
  },
  "the database": (current, edit) => updateDatabase(current, database.id, edit, 5),
  "the block": (current, edit) =>
    changeBlock(current, database.id, (block) => edit(block as DatabaseBlock), 5),
};

/**
 * Replaces the given fields of the first row and leaves the second row as it is.
 */
const changeFirst = (change: Partial<DatabaseBlock["rows"][0]>): Edit => {
  return ({ rows: [first, ...others], ...rest }) => ({
    ...rest,
    rows: first ? [{ ...first, ...change }, ...others] : [],
  });
};
/**
 * Typing keeps the block ids, as in "words" with the new text "w", and so joins. A new paragraph
 * or a removed link changes the list of blocks and does not.
 */
const edits: Record<string, [edit: Edit, joins: boolean, trashed: string[]]> = {
  "a letter in a cell": [changeFirst({ cells: { name: "One!" } }), true, []],
  "a letter on the page of a row": [changeFirst({ blocks: [paragraph("words", "w"), link] }), true, []],
  "a new line on the page of a row": [
    changeFirst({ blocks: [paragraph("words"), paragraph("new"), link] }),
    false,
    [],
  ],
  "a link taken from the page of a row": [changeFirst({ blocks: [paragraph("words")] }), false, ["sub"]],
  "a deleted row": [({ rows, ...rest }) => ({ ...rest, rows: rows.slice(1) }), false, ["sub"]],
};

test.each(Object.keys(edits).flatMap((edit) => Object.keys(roads).map((road) => [edit, road] as const)))(
  "%s, through %s",
  (name, road) => {
    const [edit, joins, trashed] = edits[name] ?? [];
    const [changed, gone] = roads[road]?.(start, edit as Edit) ?? [start, []];
    // The 5 is the time that each road passes on.
    expect(changed.pages.home).toEqual({ ...start.pages.home, blocks: [edit?.(database)], updatedAt: 5 });
    expect(changed.trash.map((entry) => entry.page.id)).toEqual(trashed);
    expect(gone.map(({ id }) => id)).toEqual(trashed);
    expect(isTextEdit(start, changed)).toBe(joins);
  },
);

test("an edit that changes nothing leaves the workspace as it is", () => {
  const same = <Item>(item: Item) => item;
  // Compared by identity: an equal copy would count as a change.
  expect(updateDatabase(start, database.id, same)[0]).toBe(start);
  expect(changeBlock(start, "words", same)[0]).toBe(start);
});
