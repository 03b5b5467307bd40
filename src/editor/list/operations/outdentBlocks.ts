import type { BlockList } from "../../blockList.ts";

/**
 * Hands nested blocks to the surrounding list, right after their parent and in one edit, which one undo
 * takes back. The caret goes to the first of them; false at the top level.
 */
export function outdentBlocks(list: BlockList, ids: readonly string[], caret: number): boolean {
  const { onOutdent } = list.props;
  const leaving = list.blocks.filter((block) => ids.includes(block.id));
  const [first] = leaving;
  if (!onOutdent || !first) return false;
  for (const { id } of leaving) list.release(id);
  onOutdent(leaving);
  list.edit({ blocks: list.blocks, focus: { id: first.id, at: caret } });
  return true;
}
