/*
 * Checks that a row being written stays where it was shown, whatever happens to the rows around
 * it.
 */
import { expect, test } from "vitest";
import type { Row } from "../../model/records.ts";
import { row } from "../engine/databaseFixture.ts";
import { keepPlaces } from "./heldRows.ts";

const [a, b, c] = [row("a"), row("b"), row("c")];
/**
 * Shown in another order than stored, and without `a`, as a sort and a filter would leave it.
 */
const held = { rowId: "b", rows: [a, b, c], shown: [c, b] };
const written = row("b", { name: "Written" });
const ids = (rows: readonly Row[]) => rows.map(({ id }) => id).join(" ");

test("a row that is written keeps its place, and the others theirs", () => {
  expect(keepPlaces(held, [a, written, c], () => [])).toEqual([c, written]);
  expect(keepPlaces(held, held.rows, () => [])).toBe(held.shown);
});

test.each([
  ["one was added", [a, written, row("d"), c], "c b d"],
  ["one was deleted", [a, written], "b"],
  ["the others were reordered", [c, a, written], "c b"],
])("it stays when %s elsewhere", (_name, now, expected) => {
  // This arrangement leaves out `b`, so `b` can only come from the held places; `d` is new and
  // goes last.
  expect(ids(keepPlaces(held, now, () => now.filter(({ id }) => id > "b")))).toBe(expected);
});
