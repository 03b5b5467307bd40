import type { TableGroup } from "../engine/rows/grouping.ts";

/**
 * The groups to draw. There may be as many as rows, and each draws its first ones: those far below wait until
 * more is asked for.
 */
export function drawnGroups(
  groups: readonly TableGroup[],
  collapsed: ReadonlySet<string>,
  rowLimit: number,
): readonly TableGroup[] {
  let room = 6 * rowLimit;
  const end = groups.findIndex(({ key, rows }) => {
    if (room <= 0) return true;
    const isCollapsed = key !== null && collapsed.has(key);
    room -= isCollapsed ? 1 : Math.max(1, Math.min(rows.length, rowLimit));
    return false;
  });
  return end === -1 ? groups : groups.slice(0, end);
}
