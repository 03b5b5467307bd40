import { expect, test } from "vitest";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import { computeAhead, databaseCells } from "./databaseCells.ts";

const formula = (name: string, text: string) => property(name, "formula", { formula: text });
const rows = (count: number) => Array.from({ length: count }, (_, index) => row(`r${index}`));
const tooComplex = "This formula is too complex to finish";

function lastCell(block: DatabaseBlock) {
  const cells = databaseCells(block, indexOf(block), []);
  return cells.cellOf(block.rows[0] ?? row(""), block.columns.at(-1) as Column);
}

test("a heavy formula in thousands of rows ends soon, and lets the others be computed", () => {
  const heavy = formula("Heavy", 'length(map(split(repeat("a", 9999), ""), index * 2 + 1))');
  const block = database("d", [property("Name", "text"), heavy, formula("Light", "1 + 1")], rows(10_000));
  const cells = databaseCells(block, indexOf(block), []);
  for (const _pause of computeAhead(cells)) {
    // Nobody waits here.
  }
  const errors = block.rows.map((one) => cells.cellOf(one, heavy).error);
  expect([errors[0], errors.at(-1)]).toEqual([undefined, tooComplex]);
  expect(block.rows.every((one) => cells.valueOf(one, block.columns[2] as Column) === 2)).toBe(true);
});

test("thousands of long texts are not even made", () => {
  const block = database("d", [formula("Long", 'length(padStart("a", 900000, "ab"))')], rows(10_000));
  const cells = databaseCells(block, indexOf(block), []);
  expect(block.rows.map((one) => cells.cellOf(one, block.columns[0] as Column).error).at(-1)).toBe(
    tooComplex,
  );
});

test("formulas that read the one before twice take no longer than others", () => {
  const chain = Array.from({ length: 60 }, (_, index) =>
    formula(`F${index}`, index === 0 ? "1" : `prop("F${index - 1}") + prop("F${index - 1}")`),
  );
  expect(lastCell(database("d", chain, rows(1))).value).toBe(2 ** 59);
});

test("properties that read one another without end give a message", () => {
  const deep = Array.from({ length: 3000 }, (_, index) =>
    formula(`F${index}`, index === 0 ? "1" : `prop("F${index - 1}")`),
  );
  expect(lastCell(database("deep", deep, rows(1))).error).toBe(tooComplex);
  // None reads itself in this row, yet each may, and each reads all before it.
  const wide = Array.from({ length: 40 }, (_, index) =>
    formula(
      `F${index}`,
      `if(true, ${index === 0 ? "1" : `prop("F${index - 1}") + prop("F${index - 1}")`}, prop("F39"))`,
    ),
  );
  expect(lastCell(database("wide", wide, rows(1))).error).toBe(tooComplex);
});
