/*
 * Pins where an offset goes when text is put before it, added behind it, cut or replaced.
 */
import { expect, test } from "vitest";
import { carryOffset } from "./carryOffset.ts";

test.each([
  ["Hello", "Oh, Hello", 5, 9],
  ["Hello", "Hello you", 5, 5],
  ["one two", "one", 7, 3],
  ["abc", "axc", 3, 3],
])("%s becomes %s: offset %i moves to %i", (before, after, at, moved) => {
  expect(carryOffset(before, after, at)).toBe(moved);
});
