import type { Block } from "../../../model/records.ts";
import { mapBlockLists } from "../toolRecords.ts";

/** Puts others in the place of one block, at any depth; they may hold the block itself. */
export function putBlocks(blocks: Block[], id: string, others: readonly Block[]): Block[] {
  let isDone = false;
  return mapBlockLists(blocks, (list) => {
    const index = isDone ? -1 : list.findIndex((block) => block.id === id);
    if (index === -1) return list;
    isDone = true;
    return list.toSpliced(index, 1, ...others);
  });
}
