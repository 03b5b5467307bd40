import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { splitMarkedText } from "../../model/text/markedText.ts";
import type { BlockList } from "../blockList.ts";
import { pasteBlocks } from "../list/operations/pasteBlocks.ts";
import { aroundChips } from "../text/inline/editText.ts";

/** An offset that lies inside a mention moves behind it: the mention would break. */
export function offsetOutsideChips(text: string, offset: number): number {
  return Math.min(aroundChips(text, offset, offset)[0], text.length);
}

/** Puts spoken words into a block; lines of Markdown become blocks. Does nothing when it is gone. */
export function insertSpoken(list: BlockList, blockId: string, at: number, text: string): void {
  const block = list.find(blockId);
  if (!block || !isTextBlock(block)) return;
  const [before, after] = splitMarkedText(block.content, offsetOutsideChips(block.content, at));
  // The space stands with the old text: what is pasted may begin a list, which would drop it.
  const spaced = before && !/\s$/.test(before) ? `${before} ` : before;
  pasteBlocks(list, list.blocks, blockId, [spaced, after], { text, html: "" });
}

export function insertEmoji(list: BlockList, blockId: string, at: number, emoji: string): void {
  const block = list.find(blockId);
  if (!block || !isTextBlock(block)) return;
  const place = offsetOutsideChips(block.content, at);
  const content = block.content.slice(0, place) + emoji + block.content.slice(place);
  const blocks = list.blocks.map((other) => (other === block ? { ...block, content } : other));
  list.edit({ blocks, focus: { id: blockId, at: place + emoji.length } });
}
