import { takeBlock } from "../../model/blocks/moveBlocks.ts";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { mergeBlock } from "../../model/merge/mergeBlocks.ts";
import type { Block } from "../../model/records.ts";

const wordsOf = (block: Block) =>
  JSON.stringify(block, (key, value: unknown) => (key === "id" ? undefined : value));

/** An answer that was read anew, with the records and ids of the blocks that it had before. */
export function keepKnownBlocks(known: readonly Block[], fresh: readonly Block[]): Block[] {
  return fresh.map((block, index) => {
    const before = known[index];
    if (!before) return block;
    return wordsOf(before) === wordsOf(block) ? before : { ...block, id: before.id };
  });
}

/** What somebody else wrote into a line since stays in it. */
function renewBlock(known: Block, next: Block, current: Block): Block {
  const isPlain = [known, next, current].every((block) => isTextBlock(block) && !block.children?.length);
  return isPlain ? mergeBlock(known, next, current) : next;
}

/**
 * Brings an answer on a page from what was written there last to what it is now. Only blocks that the answer itself
 * has changed are written: finished lines belong to the people on the page, who may mend, move or delete them.
 */
export function growAnswer(blocks: Block[], known: readonly Block[], next: readonly Block[]): Block[] {
  let result = blocks;
  const find = (id: string) => takeBlock(result, id)?.taken;
  const replace = (id: string, others: readonly Block[]) => {
    result = takeBlock(result, id, others)?.blocks ?? result;
  };
  for (const [index, block] of next.entries()) {
    const before = known[index];
    if (block === before) continue;
    if (before) {
      const current = find(before.id);
      if (current) replace(before.id, [renewBlock(before, block, current)]);
      continue;
    }
    const neighbour = next.slice(0, index).findLast(({ id }) => find(id));
    const current = neighbour && find(neighbour.id);
    if (current) replace(current.id, [current, block]);
  }
  for (const { id } of known.slice(next.length)) replace(id, []);
  return result;
}
