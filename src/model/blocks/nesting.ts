import { dropEmptyPlaceholder, isNestingBlock } from "../pageRules.ts";
import type { Block } from "../records.ts";

/** The nested blocks that a person wrote. */
export function realChildren(block: Block): Block[] {
  return isNestingBlock(block) ? dropEmptyPlaceholder(block.children) : [];
}

/** A block with other nested blocks; without any the field goes. A toggle opens to show new ones. */
export function withChildren(block: Block, children: Block[], open = false): Block {
  const { children: _old, ...rest } = block;
  const base = open && block.type === "toggle" ? { ...rest, open: true } : rest;
  return (children.length > 0 ? { ...base, children } : base) as Block;
}

/**
 * Puts other blocks in the place of one. What was nested in it is never lost: a single new block that
 * nests takes it over, otherwise it follows in the list.
 */
export function replaceBlock(blocks: Block[], index: number, next: readonly Block[]): Block[] {
  const old = blocks[index];
  const children = old ? realChildren(old) : [];
  const [heir] = next;
  if (children.length === 0) return blocks.toSpliced(index, 1, ...next);
  if (heir && next.length === 1 && isNestingBlock(heir)) {
    const kept = withChildren(heir, [...realChildren(heir), ...children], true);
    return blocks.toSpliced(index, 1, kept);
  }
  return blocks.toSpliced(index, 1, ...next, ...children);
}
