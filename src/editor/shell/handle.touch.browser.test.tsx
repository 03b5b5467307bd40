/*
 * Opens a page with the tested block between two paragraphs and works its handle menu by clicks.
 * Move, duplicate and delete run in sequence on the same page, so each expected list builds on the
 * step before.
 */
import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { createBlockFromMenu } from "../list/newBlocks.ts";
import { readList, writeList } from "../testing/listFixture.ts";
import { closePage, currentBlocks, openBlocks } from "../testing/pageFixture.tsx";

afterEach(closePage);

/**
 * Polls, because the page may take a moment to reflect a click.
 */
const written = () => expect.poll(() => writeList(currentBlocks()));

test.each(["quote", "divider", "image", "table", "embed", "equation", "button", "columns2", "file"])(
  "the handle of a block is in sight, and its menu does what keys do elsewhere: %s",
  async (kind) => {
    const block = createBlockFromMenu(kind);
    await openBlocks([...readList("one"), block, ...readList("two")]);
    // The middle block is the tested one; its id finds the handle again after each step.
    const [, first] = currentBlocks();
    const choose = async (name: string) => {
      const handle = document.querySelector(`[data-block-id="${first?.id}"] > .block-controls .drag-handle`);
      expect(handle?.checkVisibility({ visibilityProperty: true })).toBe(true);
      await page.elementLocator(handle as Element).click();
      await page.getByRole("menuitem", { name }).click();
    };
    const shown = writeList([block]);
    await choose("Move block up");
    await written().toBe(`${shown} / one / two`);
    await choose("Duplicate");
    await written().toBe(`${shown} / ${shown} / one / two`);
    // Both copies are written alike, so the expected text doesn't depend on which of them goes.
    await choose("Delete");
    await written().toBe(`${shown} / one / two`);
  },
);
