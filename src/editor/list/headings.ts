import type { Block, ParagraphBlock } from "../../model/records.ts";

export const headingLevels = { heading1: 1, heading2: 2, heading3: 3 } as const;
export type HeadingBlock = ParagraphBlock & { type: keyof typeof headingLevels };

/** Asked of each block of a page at every key: comparing is faster than looking up. */
const isHeading = ({ type }: Block): boolean =>
  type === "heading1" || type === "heading2" || type === "heading3";

/** The headings of a page in order, those in columns and toggles too, but not those below list items. */
export function collectHeadings(blocks: readonly Block[], found: HeadingBlock[] = []): HeadingBlock[] {
  for (const block of blocks) {
    if (isHeading(block)) found.push(block as HeadingBlock);
    else if (block.type === "columns")
      for (const column of block.columns) collectHeadings(column.blocks, found);
    else if (block.type === "toggle" && block.children) collectHeadings(block.children, found);
  }
  return found;
}
