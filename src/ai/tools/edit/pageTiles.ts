import type { AddonBlock, Block, ViewBlock } from "../../../model/records.ts";
import { isModuleBlock, moduleSourceDatabase, walkBlocks } from "../toolRecords.ts";

/** What shows a database live: a view or a module. */
export type Tile = ViewBlock | AddonBlock;

export const isTile = (block: Block): block is Tile => block.type === "view" || isModuleBlock(block);

/** The name by which models change a tile. */
export const tileName = (tile: Tile): string => (tile.type === "view" ? tile.layout?.name : tile.text) ?? "";

/** The layout of a view, else "module". */
export const tileKind = (tile: Tile): string =>
  tile.type === "view" ? (tile.layout?.view ?? "table") : "module";

export const tileDatabase = (tile: Tile): string =>
  (tile.type === "view" ? tile.databaseId : moduleSourceDatabase(tile)) ?? "";

/** The tiles of a page in reading order. */
export function tilesOn(blocks: readonly Block[]): Tile[] {
  const tiles: Tile[] = [];
  walkBlocks(blocks, (block) => {
    if (isTile(block)) tiles.push(block);
  });
  return tiles;
}
