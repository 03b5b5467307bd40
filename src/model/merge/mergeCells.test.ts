import { expect, test } from "vitest";
import type { CellValue, ColumnType, DatabaseBlock } from "../records.ts";
import { mergeBlock } from "./mergeBlocks.ts";

const holding = (type: ColumnType, cell: CellValue | undefined, options?: string[]): DatabaseBlock => ({
  id: "d",
  type: "database",
  title: "",
  view: "table",
  columns: [{ id: "c", name: "C", type, ...(options && { options }) }],
  rows: [{ id: "r", cells: { c: cell } }],
});

test.each<[ColumnType, CellValue | undefined, CellValue | undefined, CellValue | undefined, CellValue]>([
  ["multiselect", ["a"], ["a", "b"], ["a", "c"], ["a", "b", "c"]],
  ["multiselect", undefined, ["b"], ["c"], ["b", "c"]],
  ["person", ["u1", "u2"], ["u2"], ["u1", "u2", "u3"], ["u2", "u3"]],
  ["relation", ["r1"], ["r2"], ["r3"], ["r2", "r3"]],
  ["relation", ["r1"], [], ["r1", "r2"], ["r2"]],
  ["select", "a", "b", "c", "b"],
  ["select", "a", ["b"], "c", ["b"]],
  ["number", 1, 2, 3, 2],
  ["text", "one", "one two", "zero one", "zero one two"],
  ["text", undefined, "one", "two", "one two"],
  // Undo leaves a cell without anything where it held nothing before.
  ["relation", ["r1"], undefined, ["r1", "r2"], ["r2"]],
  ["person", ["u1"], ["u1", "u2"], undefined, ["u2"]],
  ["text", "one", undefined, "one two", " two"],
])("a %s cell that held %j, with %j here and %j there, holds %j", (type, base, local, remote, merged) => {
  const result = mergeBlock(
    holding(type, base),
    holding(type, local),
    holding(type, remote),
  ) as DatabaseBlock;
  expect(result.rows[0]?.cells.c).toEqual(merged);
});

test("a deleted row that one brings back by undo keeps what another wrote in it, which brought it back, too", () => {
  const deleted = { ...holding("text", "one"), rows: [] };
  const [undone, written] = [holding("text", "one"), holding("text", "one two")];
  for (const merged of [mergeBlock(deleted, undone, written), mergeBlock(deleted, written, undone)]) {
    expect((merged as DatabaseBlock).rows).toEqual(written.rows);
  }
});

test("options that two people make at once are both there, beside those that differ in their capitals alone", () => {
  const [base, local, remote] = [
    ["a", "A"],
    ["a", "A", "b"],
    ["c", "a", "A"],
  ].map((options) => holding("select", "", options));
  const merged = mergeBlock(base, local as DatabaseBlock, remote as DatabaseBlock) as DatabaseBlock;
  expect(merged.columns[0]?.options?.toSorted()).toEqual(["A", "a", "b", "c"]);
});

test("a cell keeps an option that only the list lacks, as older versions leave it", () => {
  const [base, local, remote] = [["a"], ["a", "b"], ["c"]].map((options) => holding("select", "a", options));
  const merged = mergeBlock(base, local as DatabaseBlock, remote as DatabaseBlock) as DatabaseBlock;
  expect(merged.rows[0]?.cells.c).toBe("a");
});

test("the colours of options merge whatever the options are called", () => {
  const colored = (colors: Record<string, string>) => {
    const block = holding("select", "", Object.keys(colors));
    return { ...block, columns: block.columns.map((column) => ({ ...column, optionColors: colors })) };
  };
  const [before, here, there] = [
    { constructor: "red", a: "blue" },
    { a: "green" },
    { constructor: "red", a: "blue", toString: "pink" },
  ].map((colors) => colored(colors as Record<string, string>)) as [
    DatabaseBlock,
    DatabaseBlock,
    DatabaseBlock,
  ];
  const merged = mergeBlock(before, here, there) as DatabaseBlock;
  expect(merged.columns[0]).toMatchObject({ options: ["a", "toString"] });
  expect(Object.entries(merged.columns[0]?.optionColors ?? {})).toEqual([
    ["a", "green"],
    ["toString", "pink"],
  ]);
});

test.each<[string, ColumnType, (block: DatabaseBlock) => DatabaseBlock, CellValue[] | null]>([
  ["renamed", "text", renamed, ["old", "older"]],
  ["wrote in", "text", (block) => written(block, "new"), ["new", "older"]],
  ["emptied a cell of", "text", (block) => written(block, ""), null],
  ["linked rows with", "relation", (block) => written(block, ["p1"]), [["p1"], "older"]],
  [
    "added a row beside",
    "text",
    (block) => ({ ...block, rows: [...block.rows, { id: "n", cells: {} }] }),
    null,
  ],
])("a property that one person deletes while another %s it", (_what, type, change, cells) => {
  const holder = holding(type, "old");
  const title = { id: "name", name: "Name", type: "text" as const };
  const base = {
    ...holder,
    columns: [title, ...holder.columns],
    rows: [...holder.rows, { id: "s", cells: { c: "older" } }],
  };
  const deleted = { ...base, columns: [title], rows: base.rows.map((row) => ({ ...row, cells: {} })) };
  for (const [local, remote] of [
    [deleted, change(base)],
    [change(base), deleted],
  ] as const) {
    const merged = mergeBlock(base, local, remote) as DatabaseBlock;
    expect(merged.columns.map(({ id }) => id)).toEqual(cells ? ["name", "c"] : ["name"]);
    if (cells) expect(merged.rows.map((row) => row.cells.c)).toEqual(cells);
    expect(mergeBlock(base, merged, deleted)).toEqual(merged);
  }
});

function renamed(block: DatabaseBlock): DatabaseBlock {
  return {
    ...block,
    columns: block.columns.map((column) => (column.id === "c" ? { ...column, name: "D" } : column)),
  };
}
function written(block: DatabaseBlock, cell: CellValue): DatabaseBlock {
  return { ...block, rows: block.rows.map((row) => (row.id === "r" ? { ...row, cells: { c: cell } } : row)) };
}
