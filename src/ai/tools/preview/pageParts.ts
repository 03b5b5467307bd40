import { kindOf } from "../../../model/kinds/blockKinds.ts";
import type { Block, DatabaseBlock } from "../../../model/records.ts";
import { isTile, type Tile } from "../edit/pageTiles.ts";
import { walkBlocks } from "../toolRecords.ts";

/** What a card tells of a page, by the ids of the blocks. */
interface PageParts {
  databases: Map<string, DatabaseBlock>;
  tiles: Map<string, Tile>;
  /** What people read in all that holds words. */
  texts: Map<string, string>;
}

const isWritten = (block: Block) =>
  kindOf(block).holdsText || block.type === "table" || block.type === "button";

export function collectPageParts(blocks: readonly Block[]): PageParts {
  const parts: PageParts = { databases: new Map(), tiles: new Map(), texts: new Map() };
  walkBlocks(blocks, (block) => {
    if (block.type === "database") parts.databases.set(block.id, block);
    else if (isTile(block)) parts.tiles.set(block.id, block);
    else if (isWritten(block)) {
      const text = kindOf(block)
        .lines(block, () => [])
        .join("\n")
        .trim();
      if (text) parts.texts.set(block.id, text);
    }
  });
  return parts;
}
