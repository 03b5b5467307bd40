import { takeBlock } from "../../model/blocks/moveBlocks.ts";
import type { Block } from "../../model/records.ts";
import type { ReadableNotes } from "../mcp/readableNotes.ts";
import { findRowPage } from "../tools/build/findRowPage.ts";

/** A page as its writer sees it: that of a row is one, too. */
interface WrittenPage {
  title: string;
  blocks: Block[];
}

/** The page on which a block stands, as far as a model may read it. */
export function findWrittenPage(
  { workspace, find }: ReadableNotes,
  pageId: string,
  blockId: string,
): WrittenPage | undefined {
  const page = find(pageId);
  const isOn = (blocks: Block[] = []) => takeBlock(blocks, blockId) !== null;
  const row = page && isOn(page.blocks) ? findRowPage(workspace, ({ blocks }) => isOn(blocks)) : undefined;
  return row ? { title: row.title, blocks: row.row.blocks ?? [] } : page;
}
