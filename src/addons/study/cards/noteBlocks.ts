import type { Block } from "../../../model/records.ts";

const nothing: readonly Block[][] = [];

/** The lists inside a block that belong to the note. The pages of a database's rows are notes of nobody's space. */
export function listsInside(block: Block): readonly Block[][] {
  if (block.type === "columns") return block.columns.map(({ blocks }) => blocks);
  return block.children ? [block.children] : nothing;
}
