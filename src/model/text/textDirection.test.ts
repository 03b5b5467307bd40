import { expect, test } from "vitest";
import { mixedDirection, textDirection } from "./textDirection.ts";

test.each([
  ["10 min حمص", "ltr"],
  ["**حمص** paste", "rtl"],
  ["{red}حمص{red}", "rtl"],
  ["@[user:u.1|Ann] اتصل", "rtl"],
  ["12 %", undefined],
  ["", undefined],
])("%s is written %s", (content, direction) => expect(textDirection(content)).toBe(direction));

test.each([
  ["iPhone هاتف جديد", "rtl"],
  ["iPhone هاتف", "rtl"],
  ["راجع the new plan", "ltr"],
  ["**API** للمطورين والشركات", "rtl"],
  ["@[page:p|الخطة] is ready", undefined],
  ["هاتف جديد", undefined],
  ["a new phone", undefined],
])("%s goes with the script of more words", (content, direction) =>
  expect(mixedDirection(content)).toBe(direction),
);
