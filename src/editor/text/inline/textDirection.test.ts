/*
 * Checks that the first letter outside markers and mentions decides, and that texts without
 * letters give undefined.
 */
import { expect, test } from "vitest";
import { textDirection } from "./textDirection.ts";

test.each([
  ["10 min حمص", "ltr"],
  ["**حمص** paste", "rtl"],
  ["{red}حمص{red}", "rtl"],
  ["@[user:u.1|Ann] اتصل", "rtl"],
  ["12 %", undefined],
  ["", undefined],
])("%s is written %s", (content, direction) => expect(textDirection(content)).toBe(direction));
