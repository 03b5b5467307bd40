import { blocksToPlainText } from "./blocks/plainText.ts";
import type { Block, Page, Row } from "./records.ts";

/** The runs of characters between blanks. */
export function countWords(text: string): number {
  return text.match(/\S+/g)?.length ?? 0;
}

const countLines = (blocks: readonly Block[]) => countWords(blocksToPlainText(blocks).join(" "));

const knownCounts = new WeakMap<Block, number>();

/** The words of a block and all that is nested in it; counted once for each record. */
export function blockWordCount(block: Block): number {
  const count = knownCounts.get(block) ?? countLines([block]);
  knownCounts.set(block, count);
  return count;
}

export function pageWordCount(page: Pick<Page, "title" | "blocks">): number {
  return page.blocks.reduce((sum, block) => sum + blockWordCount(block), countWords(page.title));
}

/** The words on the page of a row; its title is a cell and does not count. */
export function rowWordCount(row: Pick<Row, "blocks">): number {
  return (row.blocks ?? []).reduce((sum, block) => sum + blockWordCount(block), 0);
}
