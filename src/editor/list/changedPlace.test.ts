/*
 * Checks where `changedPlace` puts the caret after undo and redo, comparing two states of a page
 * in both directions; ^ marks the caret in the written lists.
 */
import { expect, test } from "vitest";
import { TestPage, writeList } from "../testing/listFixture.ts";
import { changedPlace } from "./changedPlace.ts";

// The caret need not return to where it was: undoing "delete at end" brings "two" back as a block
// of its own, and the caret stands at its beginning.
test.each([
  ["hel^lo / x", "enter", "hel^lo / x", "hel / ^lo / x"],
  ["^hello", "enter", "^hello", " / ^hello"],
  ["one^ / x", "enter", "one^ / x", "one / ^ / x"],
  ["one / ^two", "backspace", "one / ^two", "one^two"],
  ["one^ / two", "delete at end", "one / ^two", "one^two"],
  ["- a {^b / c}", "delete", "- a {b^ / c}", "- a^ {c}"],
  ["one^", "paste two\nthree", "one^", "onetwo / three^"],
  ["a / «^b | c»", "paste d", "a / «^b | c»", "a / «d^b | c»"],
])("the caret after undo and redo of %s + %s", (start, key, undone, redone) => {
  const page = new TestPage(start);
  const before = page.blocks;
  const after = page.press(key).blocks;
  expect(writeList(before, changedPlace(after, before) ?? undefined)).toBe(undone);
  expect(writeList(after, changedPlace(before, after) ?? undefined)).toBe(redone);
});

test("where no text differs, the caret stays", () => {
  const { blocks } = new TestPage("a / b");
  expect(changedPlace(blocks, blocks.toReversed())).toBeNull();
});
