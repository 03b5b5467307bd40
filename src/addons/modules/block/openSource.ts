/*
 * Picks where a press on a tile leads and navigates there. A given row wins over the source;
 * to-dos lead to their page and a database to its block. Other sources, or a database without
 * notes to look it up in, lead nowhere.
 */
import type { ModuleConfig } from "../../../database/engine/modules/moduleConfig.ts";
import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { AddonContext, WorkspaceSnapshot } from "../../api/addonApi.ts";

/** Opens a row, or else what the whole tile is about. */
export function openSource(
  { navigate }: Pick<AddonContext, "navigate">,
  { source }: ModuleConfig,
  notes: WorkspaceSnapshot | null,
  item?: DueItem,
): void {
  if (item) {
    navigate(item.pageId, { blockId: item.databaseId, rowId: item.rowId });
  } else if (source?.kind === "todos") {
    navigate(source.pageId);
  } else if (source?.kind === "database" && notes) {
    // The source holds no page, so the current one is looked up at each press.
    const entry = indexDatabases(notes.workspace.pages).get(source.databaseId);
    if (entry) navigate(entry.pageId, { blockId: source.databaseId });
  }
}
