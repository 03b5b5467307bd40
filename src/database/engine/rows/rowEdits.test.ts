import { expect, test } from "vitest";
import type { AddonBlock, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { paragraph } from "../../../model/workspaceFixture.ts";
import { addRows } from "./addRows.ts";
import { newRow } from "./newRow.ts";
import { duplicateRow, removeRow } from "./rowEdits.ts";

const by = { userId: "me", now: 7 };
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
  const tile: AddonBlock = {
    ...({ id: "tile", type: "addon", addon: "modules", kind: "module" } as const),
    ...{ schemaVersion: 1, text: "" },
    data: { narrow: { pinned: ["r4"] } },
  };
  rows[3] = { ...(rows[3] as Row), comments: [], blocks: [paragraph("b"), tile], updatedBy: "other" };
  const edits = editsOf(database({ rows, nextRowNumber: 9 }));
  const copyId = duplicateRow(edits, "db", "r4", by);
  const { rows: after = [], nextRowNumber } = edits.get("db") ?? {};
  expect(after.map(({ number }) => number)).toEqual([1, 2, 3, 4, 9, 5]);
  expect(nextRowNumber).toBe(10);
  expect(after[4]).toMatchObject({ id: copyId, createdAt: 7, updatedAt: 7, createdBy: "me" });
  expect(after[4]).not.toHaveProperty("comments");
  expect(after[4]).not.toHaveProperty("updatedBy");
  expect(after[4]?.blocks?.[0]?.id).not.toBe("b");
  expect(after[4]?.blocks?.[1]).toMatchObject({ data: { narrow: { pinned: [copyId] } } });
  expect(duplicateRow(edits, "db", "gone", by)).toBeUndefined();
});

/** Tasks of projects, which know their tasks. */
function linkedDatabases() {
  const link = (id: string, relationDatabaseId: string, relationPairColumnId: string): Column => ({
    ...{ id, name: id, type: "relation" },
    ...{ relationDatabaseId, relationPairColumnId },
  });
  const tasks: Row[] = [{ id: "t", cells: { of: ["p"] }, number: 4 }];
  return editsOf(
    database({ id: "tasks", columns: [title, link("of", "projects", "has")], rows: tasks }),
    database({
      id: "projects",
      columns: [title, link("has", "tasks", "of")],
      rows: [{ id: "p", cells: { has: ["t"] } }],
    }),
  );
}

test("what a row links to knows its copy too", () => {
  const edits = linkedDatabases();
  const copyId = duplicateRow(edits, "tasks", "t", by);
  expect(edits.get("projects")?.rows[0]?.cells.has).toEqual(["t", copyId]);
});

test("rows added by somebody else carry that name, on both sides of their links", () => {
  const edits = linkedDatabases();
  const agent = { userId: "agent", now: 9 };
  const tasks = edits.get("tasks") as DatabaseBlock;
  const made = [1, 2].map(() => newRow(tasks, { of: ["p"] }, null, agent));
  addRows(edits, "tasks", made, agent);
  expect(edits.get("tasks")).toMatchObject({
    rows: [{ id: "t" }, { number: 5, createdBy: "agent" }, { number: 6, createdBy: "agent", createdAt: 9 }],
    nextRowNumber: 7,
  });
  const has = ["t", ...made.map(({ id }) => id)];
  expect(edits.get("projects")?.rows).toEqual([
    { id: "p", cells: { has }, updatedAt: 9, updatedBy: "agent" },
  ]);
});

test("new rows no longer begin with a template that is gone", () => {
  const templates: Row[] = [
    { id: "a", cells: {} },
    { id: "b", cells: {} },
  ];
  const before = database({ templates, defaultTemplateId: "a" });
  expect(removeRow(before, { rowId: "b", template: true }).defaultTemplateId).toBe("a");
  const after = removeRow(before, { rowId: "a", template: true });
  expect(after).not.toHaveProperty("defaultTemplateId");
  expect(after.templates).toEqual([templates[1]]);
});
