import type { TableGroup } from "../engine/rows/grouping.ts";
import { firstRows } from "../views/useDrawnRows.ts";

export interface DrawnGroup extends TableGroup {
  /** How many rows the group has, drawn or not. */
  count: number;
}

/**
 * The groups to draw, with the rows to draw of each. There may be as many groups as rows: those far below wait
 * until more is asked for. Rows that were added here are always drawn, since somebody writes in them.
 */
export function drawnGroups(
  groups: readonly TableGroup[],
  collapsed: ReadonlySet<string>,
  rowLimit: number,
  addedIds: ReadonlySet<string>,
): DrawnGroup[] {
  // A first drawing is of what stands in the window, whatever the groups.
  let room = rowLimit > firstRows ? 6 * rowLimit : firstRows;
  return groups.flatMap(({ key, rows: all }) => {
    const limit = room > 0 ? rowLimit : 0;
    const rows = all.slice(0, limit);
    if (addedIds.size > 0) rows.push(...all.slice(limit).filter(({ id }) => addedIds.has(id)));
    if (room <= 0 && rows.length === 0) return [];
    const isCollapsed = key !== null && collapsed.has(key);
    room -= isCollapsed ? 1 : Math.max(1, rows.length);
    return { key, rows, count: all.length };
  });
}
