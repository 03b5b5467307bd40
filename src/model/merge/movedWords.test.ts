import { expect, test } from "vitest";
import type { Block } from "../records.ts";
import { page, paragraph } from "../workspaceFixture.ts";
import { mergePage } from "./mergePages.ts";

/** Pages as "a: one two / b: three": ids with their texts. */
const read = (text: string) =>
  page(
    "p",
    text.split(" / ").map((line) => {
      const [id = "", ...content] = line.split(/: ?/);
      return paragraph(id, content.join(": "));
    }),
  );
const show = (blocks: Block[]) =>
  blocks.map((block) => `${block.id}: ${"content" in block ? block.content : ""}`.trim()).join(" / ");

test.each([
  // Split by Enter while the other one writes in either half.
  ["a: one two three", "a: one / n: two three", "a: one two big three", "a: one / n: two big three"],
  ["a: one two", "a: one / n: two", "a: one two more", "a: one / n: two more"],
  ["a: one two", "a: one / n: two", "a: the one two", "a: the one / n: two"],
  ["a: one two", "a: / n: one two", "a: one two more", "a: / n: one two more"],
  ["a: one two", "a: one here / n: there two", "a: one two more", "a: one here / n: there two more"],
  ["a: one two three", "a: one / m: two / n: three", "a: one two three 3", "a: one / m: two / n: three 3"],
  [
    "a: one **two three**",
    "a: one **two** / n: **three**",
    "a: one **two three** 4",
    "a: one **two** / n: **three** 4",
  ],
  // A new line below is no split.
  ["a: one two", "a: one two / n: new", "a: one two more", "a: one two more / n: new"],
  // Joined by Backspace.
  ["a: one / b: two", "a: one two", "a: one / b: two more", "a: one two more"],
  ["a: one / b: two", "a: one two", "a: one more / b: two", "a: one more two"],
  [
    "a: one / b: two / c: three",
    "a: one two three",
    "a: one / b: two 2 / c: 3 three",
    "a: one two 2 3 three",
  ],
  // Both at once.
  ["a: one two three", "a: one / m: two three", "a: one two / n: three", "a: one / m: two / n: three"],
  ["a: one two three", "a: one two / m: three", "a: one / n: two three", "a: one / n: two / m: three"],
  ["a: one two / b: three", "a: one / n: two / b: three", "a: one two three", "a: one / n: two three"],
])("%s: here %s, there %s → %s", (base, local, remote, merged) => {
  const [before, here, there] = [read(base), read(local), read(remote)];
  const result = mergePage(before, here, there);
  expect(show(result.blocks)).toBe(merged);
  expect(show(mergePage(before, there, here).blocks)).toBe(merged);
  expect(show(mergePage(before, result, there).blocks)).toBe(merged);
});
