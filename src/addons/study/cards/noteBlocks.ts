import type { Block } from "../../../model/records.ts";

const nothing: readonly Block[][] = [];

/**
 * Whether a block may have something highlighted, or others inside it. Most have neither: going past them costs less
 * than remembering that nothing was there.
 */
export const isWorthReading = (block: Block): boolean =>
  listsInside(block).length > 0 || ("content" in block && block.content.includes("=="));

/** The lists inside a block that belong to the note. The pages of a database's rows are notes of nobody's space. */
export function listsInside(block: Block): readonly Block[][] {
  if (block.type === "columns") return block.columns.map(({ blocks }) => blocks);
  return block.children ? [block.children] : nothing;
}
