import { expect, test } from "vitest";
import { removeOption, renameOption } from "../properties/options.ts";
import type { CellValue, Column, DatabaseBlock } from "../records.ts";
import { mergeBlock } from "./mergeBlocks.ts";

/** A database with one property, and these values in it. */
const holding = (property: Partial<Column>, ...cells: CellValue[]): DatabaseBlock => ({
  ...{ id: "d", type: "database", title: "", view: "table" },
  columns: [{ id: "c", name: "C", type: "text", ...property }],
  rows: cells.map((cell, at) => ({ id: `r${at}`, cells: { c: cell } })),
});

/** The types and cells that both orders of merging give. */
function merged(base: DatabaseBlock, one: DatabaseBlock, other: DatabaseBlock) {
  const results = [mergeBlock(base, one, other), mergeBlock(base, other, one)] as DatabaseBlock[];
  const [first, second] = results.map(({ columns, rows }) =>
    columns.map(({ id, type }) => [type, ...rows.map(({ cells }) => cells[id])]),
  );
  expect(first).toEqual(second);
  return first;
}

test("numbers stay when somebody made people of the same texts", () => {
  const numbers = holding({ type: "number" }, 5, 7);
  const result = mergeBlock(holding({}, "5", ""), numbers, holding({ type: "person" }, [], []));
  expect(result).toMatchObject({ columns: [{ type: "number" }], rows: numbers.rows });
});

test("words that became tags stay when that is undone while somebody adds a tag", () => {
  const tags = (...first: string[]) =>
    holding({ type: "multiselect", options: ["one", "more", "new"] }, first, ["more"]);
  const [base, undone, added] = [
    tags("one", "more"),
    holding({}, "one, more", "more"),
    tags("one", "more", "new"),
  ];
  for (const sides of [[undone, added] as const, [added, undone] as const]) {
    const { rows } = mergeBlock(base, ...sides) as DatabaseBlock;
    const written = rows.map(({ cells }) => Object.values(cells).join());
    expect(written).toEqual([expect.stringMatching(/one.*more/), expect.stringContaining("more")]);
  }
});

test("a new name of an option stays where it was chosen while somebody removes the option", () => {
  const base = holding({ type: "select", options: ["High", "Low"] }, "High", "");
  const renamed = renameOption(base, "c", "High", "Top");
  const [row, other] = renamed.rows as [(typeof base.rows)[0], (typeof base.rows)[0]];
  const chosen = { ...renamed, rows: [row, { ...other, cells: { c: "Top" } }] };
  expect(merged(base, removeOption(base, "c", "High"), chosen)).toEqual([["select", "", "Top"]]);
});

test("an option follows its new name while another gets the name that it had long ago", () => {
  const first = holding({ type: "select", options: ["Todo", "Done"] }, "Todo", "Done");
  const base = renameOption(first, "c", "Todo", "Open");
  const renamed = renameOption(base, "c", "Open", "Active");
  const columns = renamed.columns.map((column) => ({ ...column, options: ["Active", "Done", "Todo"] }));
  const chosen = { ...base, rows: base.rows.map((row) => ({ ...row, cells: { c: "Open" } })) };
  expect(merged(base, { ...renamed, columns }, chosen)).toEqual([["select", "Active", "Active"]]);
});

test("what was kept beside a property stays when its type changes again", () => {
  const base = holding({}, "one", "two");
  const beside: Column = { id: "c-text", name: "C 2", type: "text" };
  const there = holding({}, "one", "two more");
  const written = {
    ...there,
    columns: [...there.columns, beside],
    rows: there.rows.map((row) => ({ ...row, cells: { ...row.cells, "c-text": "hello" } })),
  };
  const all = JSON.stringify(merged(base, written, holding({ type: "person" }, ["ann"], [])));
  for (const text of ["hello", "two more", "ann"]) expect(all).toContain(text);
});
