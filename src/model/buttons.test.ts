/*
 * Checks that placeholder names are trimmed before lookup and unknown ones keep their braces.
 */
import { expect, test } from "vitest";
import { fillVariables } from "./buttons.ts";

test("known names are filled in, others stay as written", () => {
  expect(fillVariables("Hi { name }, {missing}", new Map([["name", "Ada"]]))).toBe("Hi Ada, {missing}");
});
