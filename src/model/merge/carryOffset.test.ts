import { expect, test } from "vitest";
import { carryOffset } from "./carryOffset.ts";

const read = (marked: string) => [marked.replace("|", ""), marked.indexOf("|")] as const;

test.each([
  ["Hello|", "Oh, Hello|"],
  ["Hello|", "Hello| you"],
  ["one two|", "one|"],
  ["a|bc", "a|xc"],
  ["Agenda: b|", "Agenda: budget b|"],
  ["Agenda: new chairs|", "Agenda: budget new chairs|"],
  ["Agenda: new| chairs", "Agenda: new| budget chairs"],
  ["one two three|", "zero one 2 three| four"],
  ["one two| three", "zero one two| and a half three four"],
  ["اكتب هنا|", "اكتب الآن هنا| غدا"],
])("in %s another person's words leave the caret here: %s", (before, after) => {
  const [old, offset] = read(before);
  const [now, moved] = read(after);
  expect(carryOffset(old, now, offset)).toBe(moved);
});
