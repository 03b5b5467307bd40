import { mapInnerLists } from "../../../model/blocks/blockWalk.ts";
import { remainingColumns } from "../../../model/blocks/moveBlocks.ts";
import { isSameList } from "../../../model/merge/mergeLists.ts";
import type { Block, ColumnsBlock } from "../../../model/records.ts";

/** Columns that lost one of theirs share the row equally again. */
function tidyColumns(before: ColumnsBlock, after: ColumnsBlock): Block[] {
  return remainingColumns(before, after.columns).map((block) => {
    if (block.id !== before.id || block.type !== "columns") return block;
    if (block.columns.length === before.columns.length) return after;
    return { ...block, columns: block.columns.map(({ id, blocks }) => ({ id, blocks })) };
  });
}

/**
 * Takes blocks out of a page at any depth. Columns that lose all they held go, and a single one gives up its frame.
 * The pages of database rows stay as they are.
 */
export function removeBlocks(blocks: Block[], ids: ReadonlySet<string>): Block[] {
  const kept = blocks.flatMap((block) => {
    if (ids.has(block.id)) return [];
    if (block.type === "database") return [block];
    const rest = mapInnerLists(block, (list) => removeBlocks(list, ids));
    return block.type === "columns" && rest !== block ? tidyColumns(block, rest as ColumnsBlock) : [rest];
  });
  return isSameList(kept, blocks) ? blocks : kept;
}
