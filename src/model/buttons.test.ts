import { expect, test } from "vitest";
import { coerceActionValue, fillVariables } from "./buttons.ts";

test("known names are filled in, others stay as written", () => {
  expect(fillVariables("Hi { name }, {missing}", new Map([["name", "Ada"]]))).toBe("Hi Ada, {missing}");
});

test.each([
  ["checkbox", " YES ", true],
  ["checkbox", "no", false],
  ["number", "  ", ""],
  ["number", "4.5", 4.5],
  ["number", "many", ""],
  ["multiselect", "a, ,b", ["a", "b"]],
  ["text", " as it is ", " as it is "],
] as const)("a %s is set to %j", (type, text, value) => expect(coerceActionValue(type, text)).toEqual(value));
