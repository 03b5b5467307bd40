import type { Block, ParagraphBlock } from "../../model/records.ts";

export const headingLevels = { heading1: 1, heading2: 2, heading3: 3 } as const;
export type HeadingBlock = ParagraphBlock & { type: keyof typeof headingLevels };

const isHeading = (block: Block): block is HeadingBlock => block.type in headingLevels;

/** The headings of a page in order, those in columns and toggles too, but not those below list items. */
export function collectHeadings(blocks: readonly Block[], found: HeadingBlock[] = []): HeadingBlock[] {
  for (const block of blocks) {
    if (isHeading(block)) found.push(block);
    else if (block.type === "columns")
      for (const column of block.columns) collectHeadings(column.blocks, found);
    else if (block.type === "toggle" && block.children) collectHeadings(block.children, found);
  }
  return found;
}
