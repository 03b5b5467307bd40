/*
 * Checks where spoken words and emoji land in a block's text and where the caret is afterwards.
 */
import { expect, test } from "vitest";
import { TestPage } from "../testing/listFixture.ts";
import { insertEmoji, insertSpoken, offsetOutsideChips } from "./insertWords.ts";

test("words never land inside a mention", () => {
  const text = "see @[page:p1|Plan] now";
  // The mention fills offsets 4 to 18. So 4 stays before it, 5 and 18 move to 19 behind it, 19 and
  // 20 stay, and 99 is cut to the length, 23.
  expect([4, 5, 18, 19, 20, 99].map((at) => offsetOutsideChips(text, at))).toEqual([4, 19, 19, 19, 20, 23]);
});

test.each([
  ["Hello", 5, "world", "Hello world"],
  ["Hello ", 6, "world", "Hello world"],
  ["", 0, "world", "world"],
  ["Hello", 5, "- item", "Hello - item"],
  ["one three", 3, "two", "one two three"],
])("“%s” with words spoken at %i: %s", (content, at, words, result) => {
  const page = new TestPage(content);
  const id = page.blocks[0]?.id ?? "";
  insertSpoken(page.listOf(id), id, at, words);
  // The "^" marks the caret, which is not at issue here.
  expect(page.toString().replace("^", "")).toBe(result);
});

test("an emoji leaves the caret behind itself", () => {
  const page = new TestPage("Hi there");
  const id = page.blocks[0]?.id ?? "";
  // This emoji is four UTF-16 units long, so the caret goes from 2 to 6.
  insertEmoji(page.listOf(id), id, 2, "👋🏽");
  expect(page.toString()).toBe("Hi👋🏽^ there");
});
