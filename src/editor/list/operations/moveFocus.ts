import { findBlockElement, isTextBlock } from "../../contract.ts";
import type { BlockList } from "../../contractLayers.ts";

/** The title of a database's first or last row, which takes the caret like a line of text. */
function rowTitle(list: BlockList, blockId: string, direction: -1 | 1): HTMLElement | undefined {
  const block = list.element && findBlockElement(list.element, blockId);
  const titles = block?.querySelectorAll<HTMLElement>("[data-row-id] .row-title-button");
  return titles && [...titles].at(direction === 1 ? 0 : -1);
}

/** Moves the caret to the next text of this list in a direction; false when there is none. */
export function moveFocus(list: BlockList, blockId: string, direction: -1 | 1): boolean {
  const { blocks } = list;
  const from = blocks.findIndex((block) => block.id === blockId);
  if (from === -1) return false;
  for (let at = from + direction; at >= 0 && at < blocks.length; at += direction) {
    const block = blocks[at];
    if (!block) return false;
    if (isTextBlock(block)) {
      return list.edit({ blocks, focus: { id: block.id, at: direction === 1 ? 0 : "end" } });
    }
    const title = rowTitle(list, block.id, direction);
    if (title) {
      title.focus();
      return true;
    }
  }
  return false;
}
