import { isTextBlock } from "../../../model/kinds/blockKinds.ts";
import type { BlockList } from "../../blockList.ts";
import { editorKindOf } from "../../kinds/editorKinds.ts";
import { settleInBlock } from "./writeOn.ts";

/**
 * Gives the focus to a new block that is no text, so that the keyboard goes on: to the first field in it,
 * or, when it only shows something, to the text below it.
 */
export function focusNewBlock(list: BlockList, blockId: string): void {
  const { blocks, element } = list;
  const index = blocks.findIndex((block) => block.id === blockId);
  const block = blocks[index];
  // A block that kept its text kept the caret, too.
  if (!block || isTextBlock(block)) return;
  const below = blocks[index + 1];
  // At once: the next letters may be on their way.
  if (below && isTextBlock(below) && editorKindOf(block).focus === "below")
    list.edit({ blocks, focus: { id: below.id, at: 0 } });
  else if (element) settleInBlock(element, blockId);
}
