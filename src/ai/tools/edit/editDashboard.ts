import { mapShared } from "../../../model/mapShared.ts";
import type { Block } from "../../../model/records.ts";
import { type PlanRecord, planList, planRecord, planText, planTexts } from "../build/planValues.ts";
import { WorkspaceBuilder } from "../build/workspaceBuilder.ts";
import { BuildError, type WritingTool } from "../tool.ts";
import { mapBlockLists } from "../toolRecords.ts";
import { buildModule } from "../views/buildModule.ts";
import { buildView } from "../views/buildView.ts";
import { isPlanned } from "../views/planChoice.ts";
import { editablePage, orEmptyLine } from "./editablePage.ts";
import { findNamed, tellApart } from "./findNamed.ts";
import { mergeViewLayout } from "./mergeViewLayout.ts";
import { type Tile, tileDatabase, tileKind, tileName, tilesOn } from "./pageTiles.ts";
import { removeBlocks } from "./removeBlocks.ts";

function findTile(tiles: readonly Tile[], name: string): Tile {
  const found = findNamed(tiles, name, tileName);
  const [tile] = found;
  if (tile && found.length === 1) return tile;
  const count = found.length === 0 ? "No view is" : `${found.length} views are`;
  const names = tiles.map(tileName).join(", ");
  throw new BuildError(
    `${count} named "${name}". Views on this page: ${names || "none"}.${tellApart(found, tileKind)}`,
  );
}

/** The tile as it should be, under its id. */
function changeTile(builder: WorkspaceBuilder, tile: Tile, to: PlanRecord): Block {
  const database = planText(to, "database") || tileDatabase(tile);
  if (isPlanned(to, "module"))
    return { ...buildModule(builder, { ...to, database }, planRecord(to.module)), id: tile.id };
  if (tile.type !== "view")
    throw new BuildError(`"${tileName(tile)}" is a module: send its whole module to change it.`);
  const name = isPlanned(to, "name") ? to.name : tileName(tile);
  const isSameDatabase = builder.dbId(database) === tile.databaseId;
  const built = buildView(builder, { ...to, database, name }, isSameDatabase ? tile.layout : undefined);
  if (!isSameDatabase) return { ...built, id: tile.id };
  return { ...tile, layout: mergeViewLayout(tile.layout, built.layout, to) };
}

/** Removes and changes the live views and modules of a page, each found by its name. */
export const editDashboard: WritingTool = (workspace, args, context) => {
  const page = editablePage(workspace, planText(args, "pageId"));
  const builder = new WorkspaceBuilder(workspace, context);
  const tiles = tilesOn(page.blocks);
  const named = new Set<Tile>();
  const take = (name: string): Tile => {
    const tile = findTile(tiles, name);
    if (named.has(tile)) throw new BuildError(`"${name}" is named twice.`);
    named.add(tile);
    return tile;
  };

  const removed = planTexts(args.remove).map(take);
  const changed = new Map<string, Block>();
  const lines = removed.map((tile) => `Remove “${tileName(tile)}”`);
  for (const change of planList(args.change).map(planRecord)) {
    const tile = take(planText(change, "name"));
    changed.set(tile.id, changeTile(builder, tile, planRecord(change.to)));
    lines.push(`Change “${tileName(tile)}”`);
  }
  if (lines.length === 0) throw new BuildError("Name at least one view to remove or change.");

  const rest = removeBlocks(page.blocks, new Set(removed.map(({ id }) => id)));
  const blocks = mapBlockLists(rest, (list) => mapShared(list, (block) => changed.get(block.id) ?? block));
  builder.editPage(page.id, (current) => ({ ...current, blocks: orEmptyLine(blocks) }));
  return builder.finish(page.id, lines);
};
