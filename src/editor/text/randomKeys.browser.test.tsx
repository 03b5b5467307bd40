/*
 * Presses long runs of pseudo-random keys on a small page and checks after each key that the
 * surface and the stored blocks agree. The seed fixes the run, and the failure message lists the
 * keys pressed so far.
 */
import { afterEach, expect, test } from "vitest";
import { createBlock } from "../../model/constructors.ts";
import type { Block } from "../../model/records.ts";
import { focusBlock } from "./caret.ts";
import { closePage, currentBlocks, markedText, openBlocks, press } from "./openSurface.tsx";

afterEach(closePage);

/**
 * Includes the signs that make inline marks, alone and as a pair. Backspace stands here twice and
 * so comes up twice as often.
 */
const keys = [
  ..."ab *_`~+".split(""),
  "**",
  "c",
  "{Enter}",
  "{Backspace}",
  "{Backspace}",
  "{Delete}",
  "{ArrowLeft}",
  "{ArrowRight}",
  "{ArrowUp}",
  "{ArrowDown}",
  "{Home}",
  "{End}",
  "{Tab}",
  "{Shift>}{Tab}{/Shift}",
  "{Shift>}{Enter}{/Shift}",
  "{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}",
  "{Shift>}{ArrowRight}{/Shift}",
  "{Control>}b{/Control}",
  "{Control>}e{/Control}",
];

/** The same numbers for the same seed, so that a failure can be run again. */
function numbersFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // The shift turns the signed product back into a number from 0 to 2 ** 32 - 1, so the result
    // stays below the limit. Seed 1 gives 1015568748, and of 27 keys that picks index 6, "~".
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/**
 * Goes into children too, since blocks may be nested.
 */
function idsIn(blocks: readonly Block[]): string[] {
  return blocks.flatMap((block) => [block.id, ...idsIn(block.children ?? [])]);
}

test.each([1, 2, 3, 4, 5, 6])("whatever is pressed, what is shown is what is stored (%i)", async (seed) => {
  const next = numbersFrom(seed);
  const start = [
    createBlock("paragraph", "one **two** three"),
    createBlock("bulleted", "a @[page:p|Plan] b"),
    createBlock("paragraph", "[link](https://a.b) `code` end"),
    createBlock("todo", "last"),
  ];
  await openBlocks(start);
  // Offset 5 lies between the two asterisks that open the bold word.
  focusBlock(start[0]?.id ?? "", 5);
  await expect.poll(markedText).toContain("|");
  const pressed: string[] = [];
  for (let count = 0; count < 80; count++) {
    const key = keys[next(keys.length)] ?? "a";
    pressed.push(key);
    await press(key);
    // Refuses the "shown" answer of markedText and, by asking for a bar, also "(no focus)". The s
    // flag lets the dot pass line breaks.
    await expect.poll(markedText, { interval: 5, message: pressed.join(" ") }).toMatch(/^(?!shown).*\|/s);
    const ids = idsIn(currentBlocks());
    // Splitting, joining and nesting must never leave two blocks with one id.
    expect(new Set(ids).size).toBe(ids.length);
  }
});
