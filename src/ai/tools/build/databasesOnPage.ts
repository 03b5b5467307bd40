import { databasesIn } from "../../../model/databaseIndex.ts";
import type { DatabaseBlock, Page } from "../../../model/records.ts";
import { walkBlocks } from "../toolRecords.ts";

/** The databases that stand on a page in reading order, without those on the pages of rows. */
export function databasesOnPage({ blocks }: Page): DatabaseBlock[] {
  // What was found before is remembered, so that thousands of pages without any are not read again.
  if (databasesIn(blocks).length === 0) return [];
  const found: DatabaseBlock[] = [];
  walkBlocks(blocks, (block) => {
    if (block.type === "database") found.push(block);
  });
  return found;
}
