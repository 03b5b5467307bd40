import { useDeferredValue } from "react";
import type { DatabaseBlock, Row } from "../../model/records.ts";

/** About as many as a window shows. */
export const firstRows = 20;

/**
 * How many rows to draw at once. When a database opens, changes its layout or its groups, and when a search, a
 * filter or a sort brings others to the top, those in sight are drawn first and the rest right after: nobody
 * waits for what lies below the window. While somebody writes in a row, all stay.
 */
export function useDrawnRows(
  rowLimit: number,
  { view, sort, filters, groupColumnId }: DatabaseBlock,
  search: string,
  rows: readonly Row[],
  isWriting: boolean,
): number {
  const order = JSON.stringify([search, view, sort, filters]);
  const top = rows
    .slice(0, firstRows)
    .map(({ id }) => id)
    .join();
  const isOther = [useDeferredValue(order, "") !== order, useDeferredValue(top, "") !== top];
  const layout = `${view} ${groupColumnId ?? ""}`;
  const isOtherLayout = useDeferredValue(layout) !== layout;
  const isDrawnAnew = isOtherLayout || !isOther.includes(false);
  return isDrawnAnew && !isWriting ? Math.min(rowLimit, firstRows) : rowLimit;
}
