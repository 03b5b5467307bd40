import { expect, test } from "vitest";
import type { Column } from "../../model/records.ts";
import { frozenOffsets, resizedWidths, tableWidth } from "./tableWidths.ts";

const columns: Column[] = [200, undefined, 150].map((width, index) => ({
  id: `column${index}`,
  name: "",
  type: "text",
  ...(width && { width }),
}));
const [first, second, third] = columns as [Column, Column, Column];

test("a table is as wide as its columns and controls, and at least as wide as its place", () => {
  expect(tableWidth(columns)).toBe("max(100%, 718px)");
});

test.each([
  ["the third property", third.id, [78, 278, 438]],
  ["the title property", first.id, [78]],
  ["a property that is hidden or gone", "elsewhere", []],
  ["nothing", undefined, []],
])("freezing %s", (_name, frozen, offsets) => {
  expect(frozenOffsets(columns, frozen)).toEqual(offsets);
});

test("on a narrow screen only as many columns are frozen as leave room for the others", () => {
  const inRoom = (room: number) => frozenOffsets(columns, third.id, room);
  expect([718, 700, 400, 390].map(inRoom)).toEqual([[78, 278, 438], [78, 278], [78], []]);
});

test.each([
  ["far towards the start", -900, 90, 648],
  ["far towards the end", 900, 720, 1278],
  ["not at all", 0, 160, 718],
  ["by parts of a pixel", 10.6, 171, 729],
])("a column dragged %s", (_name, moved, column, table) => {
  expect(resizedWidths(columns, second, moved)).toEqual({ column, table: `max(100%, ${table}px)` });
});
