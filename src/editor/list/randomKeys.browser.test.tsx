import { afterEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { Block } from "../../model/records.ts";
import { findBlockElement, isTextBlock, marks } from "../contract.ts";
import { focusBlock } from "../text/caret.ts";
import { closePage, openPage, pageBlocks, replaceBlocks } from "./openPage.tsx";
import { writeList } from "./testLists.ts";

const keys = [
  ..."ab ".split(""),
  "- ",
  "# ",
  "> ",
  "**x** ",
  "{Enter}",
  "{Enter}",
  "{Backspace}",
  "{Backspace}{Backspace}{Backspace}",
  "{Delete}",
  "{Tab}",
  "{Shift>}{Tab}{/Shift}",
  "{ArrowUp}",
  "{ArrowDown}",
  "{ArrowLeft}",
  "{Home}",
  "{End}",
  "{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}",
  "{Shift>}{Enter}{/Shift}",
  "{Control>}d{/Control}",
  "{Control>}{Shift>}{ArrowUp}{/Shift}{/Control}",
  "{Control>}{Shift>}{ArrowDown}{/Shift}{/Control}",
  "{Control>}b{/Control}",
];

/** The same sequence for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return state / 0x7fffffff;
  };
}

const everyBlock = (blocks: readonly Block[]): Block[] =>
  blocks.flatMap((block) => [
    block,
    ...everyBlock(block.children ?? []),
    ...(block.type === "columns" ? block.columns.flatMap((column) => everyBlock(column.blocks)) : []),
  ]);

/** Texts on the screen that differ from what is stored. */
function wrongTexts(blocks: readonly Block[]): string[] {
  return everyBlock(blocks).flatMap((block) => {
    if (!isTextBlock(block)) return [];
    const surface = findBlockElement(document, block.id)?.querySelector(marks.editable);
    return !surface || surface.textContent === block.content
      ? []
      : [`${surface.textContent} ≠ ${block.content}`];
  });
}

afterEach(closePage);

test.each([7, 42, 2030])(
  "random keys (%i) never break the page",
  async (seed) => {
    const start = await openPage(
      "one / - two {- three / four} / --- / «left | - right» / > five {six} / [] seven",
    );
    const firstText = writeList(start);
    const random = randomNumbers(seed);
    const pressed: string[] = [];
    for (let count = 0; count < 120; count++) {
      if (count % 10 === 0) {
        const texts = everyBlock(pageBlocks()).filter(isTextBlock);
        focusBlock(texts[Math.floor(random() * texts.length)]?.id ?? "", 0, () => true);
      }
      const key = keys[Math.floor(random() * keys.length)] ?? "a";
      pressed.push(key);
      await userEvent.keyboard(key);
      const history = pressed.slice(-12).join(" ");
      await expect.poll(() => wrongTexts(pageBlocks()), { message: history }).toEqual([]);
      const ids = everyBlock(pageBlocks()).map((block) => block.id);
      expect(new Set(ids).size, history).toBe(ids.length);
      expect(ids.length, history).toBeGreaterThan(0);
    }

    // Undo hands back the very blocks that stood there.
    replaceBlocks(start);
    await expect.poll(() => wrongTexts(start)).toEqual([]);
    expect(writeList(pageBlocks())).toBe(firstText);
  },
  60_000,
);
