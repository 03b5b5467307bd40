import type { BlockType } from "../../../model/records.ts";
import { isTextBlock } from "../../blockKinds.ts";
import type { BlockList } from "../../blockList.ts";
import { findBlockElement } from "../../contract.ts";

const fields = ["textarea", 'input:not([type="checkbox"], [type="file"])', ".block-prompt button"];

const kindsWithoutFields: readonly BlockType[] = ["divider", "toc", "breadcrumb", "page"];

/**
 * Gives the focus to a new block that is no text, so that the keyboard goes on: to the first field in it,
 * or, when it only shows something, to the text below it.
 */
export function focusNewBlock(list: BlockList, blockId: string): void {
  const { blocks } = list;
  const index = blocks.findIndex((block) => block.id === blockId);
  const block = blocks[index];
  // A block that kept its text kept the caret, too.
  if (!block || isTextBlock(block)) return;
  const below = blocks.slice(index + 1).find(isTextBlock);
  if (below && kindsWithoutFields.includes(block.type)) {
    list.edit({ blocks, focus: { id: below.id, at: 0 } });
    return;
  }
  setTimeout(() => {
    // Some kinds take the focus by themselves.
    if (!list.element || document.activeElement !== document.body) return;
    const content = findBlockElement(list.element, blockId)?.querySelector(".block-content");
    const field = fields.map((selector) => content?.querySelector<HTMLElement>(selector)).find(Boolean);
    const next = field ?? list.element.querySelector<HTMLElement>(":scope > .end-cap");
    next?.focus();
  });
}
