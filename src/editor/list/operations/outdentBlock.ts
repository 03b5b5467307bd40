import type { Block } from "../../../model/records.ts";
import type { BlockList } from "../../blockList.ts";

/** Hands a nested block to the surrounding list, right after its parent; false at the top level. */
export function outdentBlock(list: BlockList, block: Block, caret: number): boolean {
  const { onOutdent } = list.props;
  if (!onOutdent) return false;
  const newest = list.find(block.id) ?? block;
  list.release(block.id);
  onOutdent(newest);
  list.edit({ blocks: list.blocks, focus: { id: block.id, at: caret } });
  return true;
}
