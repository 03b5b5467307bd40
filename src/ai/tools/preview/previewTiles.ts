import { deepEqual } from "../../../model/merge/deepEqual.ts";
import type { Block } from "../../../model/records.ts";
import { isTile, type Tile, tileKind, tileName } from "../edit/pageTiles.ts";
import type { TilePreview } from "./pagePreview.ts";

const settingsOf = (tile: Tile) => (tile.type === "view" ? [tile.databaseId, tile.layout] : tile.data);

function previewTile(tile: Tile, before: ReadonlyMap<string, Tile>): TilePreview {
  const old = before.get(tile.id);
  const isSame = old === tile || (old !== undefined && deepEqual(settingsOf(old), settingsOf(tile)));
  const view = tileKind(tile);
  const kind = tile.type === "view" && view === "chart" ? (tile.layout.chart?.type ?? view) : view;
  return { name: tileName(tile), kind, state: old ? (isSame ? "same" : "changed") : "new" };
}

/** The tiles of a page as they stand in rows; none when a change leaves all of them as they are. */
export function previewTiles(blocks: readonly Block[], before: ReadonlyMap<string, Tile>): TilePreview[][] {
  const rows = blocks
    .map((block) => {
      const inRow = block.type === "columns" ? block.columns.flatMap((column) => column.blocks) : [block];
      return inRow.filter(isTile).map((tile) => previewTile(tile, before));
    })
    .filter((row) => row.length > 0);
  return rows.flat().some(({ state }) => state !== "same") ? rows : [];
}
