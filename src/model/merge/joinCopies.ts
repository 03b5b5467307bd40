import type { Block, Page } from "../records.ts";
import { mergeBlock } from "./mergeBlocks.ts";
import { blocksOf, findBlock, withBlocks, withBothTexts } from "./pageBlocks.ts";
import { sharedBlocks } from "./sharedParts.ts";
import { textBlock } from "./textFlows.ts";

/**
 * Joins a second copy with a block of a page. What the block lacks was not deleted there: it may be the older one of the
 * two, and never have had it. `before` is what both came from, if that is known. Where they are no longer of one kind
 * the copy follows, under ids with the given ending.
 */
export function withCopy(page: Page, id: string, copy: Block, ending: string, before = copy): Page {
  const block = findBlock(blocksOf(page), id);
  if (!block) return page;
  const isOneKind = block.type === copy.type || (textBlock(block) && textBlock(copy));
  return isOneKind
    ? withBlocks(page, id, [mergeBlock(sharedBlocks([before], [block])[0], block, copy)])
    : withBothTexts(page, id, copy, ending);
}
