import { expect, test } from "vitest";
import type { CellValue } from "../../model/records.ts";
import { filledValues } from "./fillCells.ts";

const ids = ["r1", "r2", "r3", "r4", "r5", "r6"];

test.each<[string, string, CellValue, boolean, Record<string, CellValue>]>([
  ["down", "r6", 5, true, { r4: 6, r5: 7, r6: 8 }],
  ["down as copies", "r6", 5, false, { r4: 5, r5: 5, r6: 5 }],
  ["up", "r1", 5, true, { r1: 3, r2: 4 }],
  ["down with a text", "r5", "5", true, { r4: "5", r5: "5" }],
  ["nowhere", "r3", 5, true, {}],
  ["to a row that is not drawn", "r9", 5, true, {}],
])("filling %s", (_name, target, value, isCounting, expected) => {
  expect(Object.fromEntries(filledValues(ids, "r3", target, value, isCounting))).toEqual(expected);
});

test("filled lists are copies, so that one cell never changes with another", () => {
  const list = ["a"];
  const filled = filledValues(ids, "r1", "r2", list, true).get("r2");
  expect(filled).toEqual(list);
  expect(filled).not.toBe(list);
});
