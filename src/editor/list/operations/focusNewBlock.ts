import { findBlockElement, isTextBlock } from "../../contract.ts";
import type { BlockList } from "../../contractLayers.ts";
import { focusBlock } from "../../text/caret.ts";

const fields = ["textarea", 'input:not([type="checkbox"], [type="file"])', ".block-prompt button"];

/**
 * Gives the focus to a new block that is no text, so that the keyboard goes on: to the first field in it,
 * or, when it only shows something, to the text below it.
 */
export function focusNewBlock(list: BlockList, blockId: string): void {
  setTimeout(() => {
    // Some kinds take the focus by themselves, and a block that keeps its text keeps the caret.
    if (!list.element || document.activeElement !== document.body) return;
    const content = findBlockElement(list.element, blockId)?.querySelector(".block-content");
    const field = fields.map((selector) => content?.querySelector<HTMLElement>(selector)).find(Boolean);
    if (field) {
      field.focus();
      return;
    }
    const place = list.blocks.findIndex((block) => block.id === blockId);
    const below = list.blocks.slice(place + 1).find(isTextBlock);
    if (below) focusBlock(below.id, 0);
    else list.element.querySelector<HTMLElement>(":scope > .end-cap")?.focus();
  });
}
