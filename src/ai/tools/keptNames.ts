import { innerLists } from "../../model/blocks/blockWalk.ts";
import { rowTitle } from "../../model/databaseIndex.ts";
import type { Block } from "../../model/records.ts";
import { blockName, ownText } from "./edit/findBlockByLine.ts";

/** The ids of all blocks and rows. */
export function idsIn(blocks: readonly Block[], ids = new Set<string>()): Set<string> {
  for (const block of blocks) {
    ids.add(block.id);
    if (block.type === "database") for (const { id } of block.rows) ids.add(id);
    for (const list of innerLists(block)) idsIn(list, ids);
  }
  return ids;
}

/**
 * Names the blocks and rows of a page that a change took away and that are there all the same, once it met what
 * somebody wrote in them. What is inside one of them goes without saying.
 */
export function keptNames(
  before: readonly Block[],
  after: readonly Block[],
  merged: readonly Block[],
): string[] {
  const [wanted, found] = [idsIn(after), idsIn(merged)];
  const namesIn = (blocks: readonly Block[]): string[] =>
    blocks.flatMap((block) => {
      if (!wanted.has(block.id))
        return found.has(block.id) ? [ownText(block) || blockName(block) || block.type] : [];
      if (block.type !== "database") return innerLists(block).flatMap(namesIn);
      return block.rows.flatMap((row) => {
        if (wanted.has(row.id)) return namesIn(row.blocks ?? []);
        return found.has(row.id) ? [rowTitle(block, row)] : [];
      });
    });
  return namesIn(before);
}
