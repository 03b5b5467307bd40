/*
 * Checks both halves of the calculations: the folding of values by the name of a function, in a
 * table of inputs and results, and the choices, labels and texts of the footer. Plain values and
 * single properties are enough for this, without a database.
 */
import { expect, test } from "vitest";
import type { FormulaValue } from "../../../formula/formulaValue.ts";
import { property } from "../databaseFixture.ts";
import { aggregateValues } from "./aggregateValues.ts";
import { calculationLabel, calculationOptions, footerText, shownCalculation } from "./calculationMenu.ts";

/**
 * Months count from 0, so this is a day in January, at midnight local time.
 */
const day = (date: number) => new Date(2024, 0, date);

// Each entry holds a function, its values and the result. In the third, true counts as 1 and "5"
// as 5, while "1,000", the blank text and null drop out, which makes 6. Names that are no function
// give null.
test.each<[string, FormulaValue[], FormulaValue]>([
  ["sum", [0.1, 0.2], 0.3],
  ["sum", [], 0],
  ["sum", [true, "5", "1,000", " ", null], 6],
  ["average", [1, 2, 2], 1.66666666667],
  ["average", ["a"], null],
  ["median", [1, 10, 3, 2], 2.5],
  ["median", [10, 1, 2], 2],
  ["range", [5, -1], 6],
  ["max", [], null],
  ["show_original", [["a", ""], "", null, "b"], ["a", "", "b"]],
  ["show_unique", [["a", ""], "b", "a"], ["a", "b"]],
  ["count_values", [["a", "b", "c"], null], 3],
  ["count_unique", [5, "5", 6], 2],
  ["count_empty", [null, "", [], false, 0], 3],
  ["percent_empty", [], 0],
  ["percent_not_empty", [1, 2, null], 66.6666666667],
  ["unchecked", [true, false, null, "x"], 3],
  ["percent_checked", [true, false, null, true], 50],
  ["earliest_date", [day(3), [day(2)], "x"], day(2)],
  ["latest_date", ["x"], null],
  ["date_range", [day(3), day(2)], "1 day"],
  ["date_range", [day(3)], "0 days"],
  ["date_range", [], null],
  ["none", [1], null],
  ["constructor", [1], null],
])("%s of %j", (fn, values, result) => expect(aggregateValues(fn, values)).toEqual(result));

test("rows are counted as a rollup finds them, with values or without", () => {
  expect(aggregateValues("count", [null, null], 3)).toBe(3);
  // The one empty value is measured against 4 rows, not against the list, which would give 100.
  expect(aggregateValues("percent_empty", [null], 4)).toBe(25);
});

test("the footer offers what fits the property", () => {
  const kinds = (type: "checkbox" | "formula" | "text" | "id", numeric: boolean) =>
    calculationOptions(property("P", type), numeric).map(({ kind }) => kind);
  expect(kinds("checkbox", false)).toEqual(["none", "count", "checked", "unchecked", "percent_checked"]);
  expect(kinds("formula", true).slice(-6)).toEqual(["sum", "average", "median", "min", "max", "range"]);
  // 8 is "none" with the seven counts and percentages, and 14 adds the six over numbers. Text
  // stays at 8 although `numeric` is true, and the id gets 14 although it is false.
  expect([kinds("formula", false).length, kinds("text", true).length, kinds("id", false).length]).toEqual([
    8, 8, 14,
  ]);
  const sum = (type: "number" | "text") =>
    shownCalculation(property("P", type, { calculation: "sum" }), false);
  expect([sum("number"), sum("text")]).toEqual(["sum", "none"]);
});

test("amounts show in the format of their property, counts and percentages plainly", () => {
  const price = property("Price", "number", { number: { decimals: 2 } });
  expect(footerText(price, "sum", 3)).toBe("3.00");
  expect(footerText(price, "count", 3)).toBe("3");
  expect(footerText(price, "percent_empty", 0)).toBe("0%");
  // An average without numbers is null, which shows as nothing rather than as 0.00.
  expect(footerText(price, "average", null)).toBe("");
  expect([calculationLabel("percent_empty"), calculationLabel("date_range")]).toEqual(["Empty", ""]);
});
