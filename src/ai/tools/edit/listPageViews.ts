import { readModuleConfig } from "../../../database/engine/modules/readModuleConfig.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { AddonBlock, Page, Workspace } from "../../../model/records.ts";
import { tileDatabase, tileName, tilesOn } from "./pageTiles.ts";

/** A tile as models are told of it. */
export interface PageView {
  name: string;
  view: string;
  chart?: string;
  /** The title of the database that it shows. */
  database: string;
  /** What a module shows right now. */
  shows?: string;
}

/** The tiles of a page; `describe` says what a module shows. */
export function listPageViews(
  { pages }: Pick<Workspace, "pages">,
  { blocks }: Pick<Page, "blocks">,
  describe?: (module: AddonBlock) => string,
): PageView[] {
  const databases = indexDatabases(pages);
  return tilesOn(blocks).map((tile) => {
    const databaseId = tileDatabase(tile);
    const entry = databases.get(databaseId);
    const about = {
      name: tileName(tile),
      database: entry && !entry.isLocked ? entry.block.title : databaseId,
    };
    if (tile.type === "view") {
      const { view = "table", chart } = tile.layout ?? {};
      return { ...about, view, ...(view === "chart" && chart?.type && { chart: chart.type }) };
    }
    const kind = readModuleConfig(tile.data)?.module ?? "";
    return { ...about, view: `module: ${kind}`, ...(describe && { shows: describe(tile) }) };
  });
}
