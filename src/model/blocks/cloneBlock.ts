import { newId } from "../ids.ts";
import { kindOf } from "../kinds/blockKinds.ts";
import type { Block } from "../records.ts";

const cloneAll = (blocks: readonly Block[]) => blocks.map(cloneBlock);

/** A deep copy with fresh ids throughout; the properties of a database keep theirs, so cells stay valid. */
export function cloneBlock(block: Block): Block {
  const copy: Block = { ...structuredClone(block), id: newId(block.type) };
  // Nested blocks are shown by nesting kinds only; others carry them along, and no id may stand twice.
  if (block.children) copy.children = cloneAll(block.children);
  return kindOf(copy).renew(copy, cloneAll);
}
