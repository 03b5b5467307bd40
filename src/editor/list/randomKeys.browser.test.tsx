import { afterEach, expect, test } from "vitest";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import type { Block } from "../../model/records.ts";
import { findBlockElement, marks } from "../../seams/blockMarks.ts";
import { writeList } from "../testing/listFixture.ts";
import {
  closePage,
  currentBlocks,
  markedText,
  openBlocks,
  press,
  replaceBlocks,
} from "../testing/pageFixture.tsx";
import { focusBlockNow } from "../text/focusBlock.ts";

const keys = [
  ..."abc *_`~+".split(""),
  "- ",
  "# ",
  "> ",
  "**",
  "**x** ",
  "{Enter}",
  "{Enter}",
  "{Backspace}",
  "{Backspace}",
  "{Backspace}{Backspace}{Backspace}",
  "{Delete}",
  "{Tab}",
  "{Shift>}{Tab}{/Shift}",
  "{ArrowLeft}",
  "{ArrowRight}",
  "{ArrowUp}",
  "{ArrowDown}",
  "{Home}",
  "{End}",
  "{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}",
  "{Shift>}{ArrowRight}{/Shift}",
  "{Shift>}{Enter}{/Shift}",
  "{Control>}b{/Control}",
  "{Control>}e{/Control}",
  "{Control>}d{/Control}",
  "{Control>}{Shift>}{ArrowUp}{/Shift}{/Control}",
  "{Control>}{Shift>}{ArrowDown}{/Shift}{/Control}",
];

/** The same numbers for the same seed, so that a failure can be run again. */
function numbersFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const everyBlock = (blocks: readonly Block[]): Block[] =>
  blocks.flatMap((block) => [
    block,
    ...everyBlock(block.children ?? []),
    ...(block.type === "columns" ? block.columns.flatMap((column) => everyBlock(column.blocks)) : []),
  ]);

/** Texts on the screen that differ from what is stored. */
const wrongTexts = () =>
  everyBlock(currentBlocks()).flatMap((block) => {
    const surface = findBlockElement(document, block.id)?.querySelector(marks.editable);
    if (!isTextBlock(block) || !surface) return [];
    const shown = surface instanceof HTMLTextAreaElement ? surface.value : surface.textContent;
    return shown === block.content ? [] : [`shown ${shown}, stored ${block.content}`];
  });

/** Keys always have a place to go to: the caret of a text, or selected blocks. */
const hasPlaceForKeys = () =>
  markedText() !== "(no focus)" || document.querySelector(".marquee-highlighted") !== null;

afterEach(closePage);

const marked = "one **two** three / - a @[page:p|Plan] b / [link](https://a.b) `code` end / [] last";
const nested = "one / - two {- three / four} / --- / «left | - right» / > five {six} / [] seven";

test.each([
  ...[1, 2, 3, 4, 5, 6].map((seed) => [seed, marked] as const),
  ...[7, 42, 2030].map((seed) => [seed, nested] as const),
])(
  "random keys (%i) never break the page %s",
  async (seed, page) => {
    const next = numbersFrom(seed);
    await openBlocks(page);
    const start = currentBlocks();
    const pressed: string[] = [];
    for (let count = 0; count < 100; count++) {
      if (count % 10 === 0) {
        const texts = everyBlock(currentBlocks()).filter(isTextBlock);
        focusBlockNow(texts[next(texts.length)]?.id ?? "", 0);
      }
      const key = keys[next(keys.length)] ?? "a";
      pressed.push(key);
      await press(key);
      const poll = { interval: 5, message: pressed.slice(-12).join(" ") };
      await expect.poll(wrongTexts, poll).toEqual([]);
      await expect.poll(hasPlaceForKeys, poll).toBe(true);
      const ids = everyBlock(currentBlocks()).map((block) => block.id);
      expect(new Set(ids).size, poll.message).toBe(ids.length);
      expect(ids.length, poll.message).toBeGreaterThan(0);
    }

    // Undo hands back the very blocks that stood there.
    replaceBlocks(start);
    await expect.poll(wrongTexts).toEqual([]);
    expect(writeList(currentBlocks())).toBe(page);
  },
  60_000,
);
