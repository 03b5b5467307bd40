import { memoryOf, withMemoryOf, withoutMemory } from "../addonMemory.ts";
import { mapShared } from "../mapShared.ts";
import { deepEqual } from "../merge/deepEqual.ts";
import type { AddonBlock, Block } from "../records.ts";
import { mapInnerLists } from "./blockWalk.ts";

/** Changes the blocks in which add-ons remember something, wherever they stand. */
export const mapMemories = (blocks: Block[], change: (block: AddonBlock) => AddonBlock): Block[] =>
  mapShared(blocks, (block) => {
    if (block.type === "addon") return memoryOf(block) ? change(block) : block;
    return mapInnerLists(block, (list) => mapMemories(list, change));
  });

/** The blocks in which add-ons remember something, by their ids. */
export function memoriesIn(blocks: Block[]): ReadonlyMap<string, AddonBlock> {
  const found = new Map<string, AddonBlock>();
  mapMemories(blocks, (block) => {
    found.set(block.id, block);
    return block;
  });
  return found;
}

/** Whether two states of a block differ, and only in what an add-on remembers. */
export const isOnlyMemory = (before: AddonBlock, after: AddonBlock): boolean =>
  before !== after &&
  memoryOf(before) !== undefined &&
  deepEqual(withoutMemory(before), withoutMemory(after));

/** What the page itself says: two states that differ in memory alone are the same. */
export const withoutMemories = (blocks: Block[]): Block[] => mapMemories(blocks, withoutMemory);

/** Earlier blocks with what is remembered by now. */
export function withMemoriesOf(present: Block[], earlier: Block[]): Block[] {
  const now = memoriesIn(present);
  if (now.size === 0) return earlier;
  return mapMemories(earlier, (block) => {
    const latest = now.get(block.id);
    return latest ? withMemoryOf(latest, block) : block;
  });
}
