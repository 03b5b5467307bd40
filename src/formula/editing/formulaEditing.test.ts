import { expect, test } from "vitest";
import { evaluateFormula } from "../evaluateFormula.ts";
import { FormulaError, type FormulaValue } from "../formulaValue.ts";
import { checkFormula, type FormulaStatus } from "./checkFormula.ts";
import { withDirectionMarks, withoutDirectionMarks } from "./directionMarks.ts";
import { propertyCall } from "./formulaCalls.ts";
import { searchReference } from "./searchReference.ts";

const preview = (formula: string) => () => evaluateFormula(formula, { prop: () => true });

test.each<[string, (() => FormulaValue) | undefined, FormulaStatus]>([
  [" \n", undefined, { state: "empty" }],
  ["prop(", undefined, { state: "invalid", message: "The formula ends too early" }],
  ["1 + 1", undefined, { state: "valid", type: "unknown" }],
  ["1 / 0", preview("1 / 0"), { state: "valid", type: "empty", preview: "" }],
  ["prop('Done')", preview("prop('Done')"), { state: "valid", type: "checkbox", preview: "true" }],
  ["year('soon')", preview("year('soon')"), { state: "invalid", message: "Expected a date" }],
  [
    "prop('Gone')",
    () => {
      throw new FormulaError("There is no property called “Gone”");
    },
    { state: "invalid", message: "There is no property called “Gone”" },
  ],
])("%j is checked", (formula, compute, status) => expect(checkFormula(formula, compute)).toEqual(status));

test.each(["Price", 'Size 5"', String.raw`C:\new`, "“Curly”", "it's", "two\nlines"])(
  "a property named %j is read by what is inserted for it",
  (name) => expect(evaluateFormula(propertyCall(name), { prop: (read) => read })).toBe(name),
);

test.each([
  ['prop("السعر") * 2', 'prop("السعر"|) * 2'],
  ["if('نعم' == \"لا 5\", 'yes', 5)", "if('نعم'| == \"لا 5\"|, 'yes', 5)"],
  ['prop("Price (دولار USD)") * 2', 'prop("Price (دولار USD)") * 2'],
])("%s goes on from left to right behind an Arabic text", (formula, places) => {
  const shown = places.replaceAll("|", "\u200e");
  expect(withDirectionMarks(formula)).toBe(shown);
  expect(withDirectionMarks(shown)).toBe(shown);
  expect(withoutDirectionMarks(shown)).toBe(formula);
});

test("the reference is searched by names and groups", () => {
  const properties = [{ name: "Due date" }, { name: "Price" }];
  const found = (search: string) => {
    const { properties: shown, groups } = searchReference(search, properties);
    return [shown.length, ...groups.map(({ group, functions }) => `${group} ${functions.length}`)];
  };
  expect(found("")).toEqual([2, "General 12", "Text 18", "Number 26", "Date 18", "List 16", "Special 1"]);
  expect(found(" DATE ")).toEqual([1, "Date 18"]);
  expect(found("special")).toEqual([0, "Special 1"]);
  expect(found("formatN")).toEqual([0, "Number 1"]);
});
