/*
 * Tests copying a row, removing a template and listing a row's properties on plain database
 * records. The copying tests go through editsOf, a small in-memory store, because duplicateRow
 * reads and updates databases by id; the other functions take a database directly.
 */
import { expect, test } from "vitest";
import type { Column, DatabaseBlock, Row } from "../../model/records.ts";
import { paragraph } from "../../model/testWorkspaces.ts";
import { duplicateRow, propertiesOnPage, removeRow } from "./rowEdits.ts";

const title: Column = { id: "title", name: "Name", type: "text" };
const database = (rest: Partial<DatabaseBlock>): DatabaseBlock => ({
  id: "db",
  type: "database",
  title: "",
  view: "table",
  columns: [title],
  rows: [],
  ...rest,
});

/** A workspace of databases that change in place. */
function editsOf(...databases: DatabaseBlock[]) {
  // Updates replace the entry in this map, so a later get sees what duplicateRow has written, also
  // in a second database.
  const all = new Map(databases.map((one) => [one.id, one]));
  return {
    get: (id: string) => all.get(id),
    update: (id: string, change: (one: DatabaseBlock) => DatabaseBlock) => {
      const one = all.get(id);
      if (one) all.set(id, change(one));
    },
  };
}

test("a copy of a row stands right below it, with a number and blocks of its own", () => {
  const rows = [1, 2, 3, 4, 5].map((number): Row => ({ id: `r${number}`, cells: {}, number }));
  // The fourth row gets the fields that a copy must drop or renew; without them the checks below
  // would pass for nothing.
  rows[3] = { ...(rows[3] as Row), comments: [], blocks: [paragraph("b")], updatedBy: "other" };
  const edits = editsOf(database({ rows, nextRowNumber: 9 }));
  const copyId = duplicateRow(edits, "db", "r4", "me", 7);
  const { rows: after = [], nextRowNumber } = edits.get("db") ?? {};
  // The copy takes 9 from nextRowNumber and stands behind row 4, so 5 moves to the end and the
  // counter goes on to 10.
  expect(after.map(({ number }) => number)).toEqual([1, 2, 3, 4, 9, 5]);
  expect(nextRowNumber).toBe(10);
  expect(after[4]).toMatchObject({ id: copyId, createdAt: 7, updatedAt: 7, createdBy: "me" });
  expect(after[4]).not.toHaveProperty("comments");
  expect(after[4]).not.toHaveProperty("updatedBy");
  expect(after[4]?.blocks?.[0]?.id).not.toBe("b");
  // An id that no row has gives undefined instead of a copy.
  expect(duplicateRow(edits, "db", "gone", "me")).toBeUndefined();
});

test("what a row links to knows its copy too", () => {
  // Makes one side of a two-way relation: "of" in tasks names "has" in projects as its pair, and
  // the other way round.
  const link = (id: string, other: string, pair: string): Column => ({
    id,
    name: id,
    type: "relation",
    relationDatabaseId: other,
    relationPairColumnId: pair,
  });
  const edits = editsOf(
    database({
      id: "tasks",
      columns: [title, link("of", "projects", "has")],
      rows: [{ id: "t", cells: { of: ["p"] } }],
    }),
    database({
      id: "projects",
      columns: [title, link("has", "tasks", "of")],
      rows: [{ id: "p", cells: { has: ["t"] } }],
    }),
  );
  const copyId = duplicateRow(edits, "tasks", "t", undefined);
  // The copy of "t" still links to "p", so "p" must list both tasks: ["t"] becomes ["t", copyId].
  expect(edits.get("projects")?.rows[0]?.cells.has).toEqual(["t", copyId]);
});

test("new rows no longer begin with a template that is gone", () => {
  const templates: Row[] = [
    { id: "a", cells: {} },
    { id: "b", cells: {} },
  ];
  const before = database({ templates, defaultTemplateId: "a" });
  // Both removals start from the same database, since removeRow answers a new one and leaves its
  // input alone.
  expect(removeRow(before, { rowId: "b", template: true }).defaultTemplateId).toBe("a");
  const after = removeRow(before, { rowId: "a", template: true });
  // The key itself has to go; one that is present but undefined would fail here.
  expect(after).not.toHaveProperty("defaultTemplateId");
  expect(after.templates).toEqual([templates[1]]);
});

test.each([
  ["always", undefined, [], true],
  ["hidden", "hide", ["x"], false],
  ["hidden while empty, with links", "hide_empty", ["x"], true],
  ["hidden while empty, without", "hide_empty", [], false],
] as const)("a property shown %s", (_name, pageVisibility, cell, isShown) => {
  // The setting is spread in only when there is one, so the "always" case has no pageVisibility
  // key at all.
  const column: Column = { id: "c", name: "", type: "relation", ...(pageVisibility && { pageVisibility }) };
  const row: Row = { id: "r", cells: { c: [...cell] } };
  const shown = (isTemplate: boolean) =>
    propertiesOnPage(database({ columns: [title, column] }), row, isTemplate);
  expect(shown(false)).toEqual(isShown ? [column] : []);
  expect(shown(true)).toEqual([]);
});
