/*
 * Checks that the help texts keep step with the functions that formulas can call and with the
 * Arabic dictionary. One test compares the names, the other runs each example with made-up
 * property values.
 */
import { expect, test } from "vitest";
import { arabicDictionary } from "../../i18n/arabicDictionary.ts";
import { evaluateFormula } from "../evaluateFormula.ts";
import { knownFormulaFunctions } from "../functions/formulaFunctions.ts";
import { formulaFunctionReference } from "./formulaFunctionReference.ts";

test("the reference tells of every function but the two that are kept for old formulas", () => {
  const names = formulaFunctionReference.map(({ name }) => name);
  // 12 general, 18 text, 26 number, 18 date, 16 list and 2 special entries.
  expect(names).toHaveLength(92);
  expect([...names, "dateRange", "toText"].toSorted()).toEqual([...knownFormulaFunctions].toSorted());
});

/** What the properties of the examples hold where the text "12" would not do. */
const lists = ["Tags", "Assignees"];
const dates = ["Due", "Start", "When", "Created", "Birthday"];

test.each(formulaFunctionReference)("$example works", ({ name, example, description, group }) => {
  const prop = (property: string) =>
    lists.includes(property) ? ["Urgent", "Art"] : dates.includes(property) ? new Date(2024, 4, 1) : "12";
  expect(example).toContain(`${name}(`);
  expect(evaluateFormula(example, { prop, rowId: "row_1" })).not.toBeNull();
  // The path is an array because descriptions hold full stops, at which a plain string path would
  // be split.
  expect(arabicDictionary).toHaveProperty([description]);
  expect(arabicDictionary).toHaveProperty([group]);
});
