import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import type { Row } from "../../model/records.ts";
import { isWrittenType } from "../engine/properties/propertyTypes.ts";
import { groupingProperty, type TableGroup, tableGroups } from "../engine/rows/grouping.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { findCell } from "./tableCells.ts";
import type { TableState } from "./useTableState.ts";

/**
 * The rows by their groups. While somebody writes in a row it stays in its group: in another one it would be
 * drawn anew, and what is typed next would go nowhere.
 */
export function useTableGroups(
  { block, databases, people, filteredRows }: DatabaseView,
  { writtenRowId }: TableState,
): TableGroup[] {
  const property = groupingProperty(block);
  const isHeld = property !== undefined && isWrittenType(property.type);
  const written = isHeld ? filteredRows.find(({ id }) => id === writtenRowId) : undefined;
  const [before, setBefore] = useState<Row | undefined>(written);
  if (before?.id !== written?.id) setBefore(written);
  if (!written || !before) return tableGroups(block, filteredRows, databases, people);

  const swap = (rows: readonly Row[], from: Row, to: Row) => rows.map((row) => (row === from ? to : row));
  const groups = tableGroups(block, swap(filteredRows, written, before), databases, people);
  return groups.map(({ key, rows }) => ({ key, rows: swap(rows, before, written) }));
}

/** Leaves the keyboard in a row that went into another group, because something was chosen there. */
export function useKeyboardInGroups(
  body: RefObject<HTMLElement | null>,
  groups: readonly TableGroup[],
  { activeCell, writtenRowId }: TableState,
): void {
  const isWritten = ({ id }: Row) => id === writtenRowId;
  const group = writtenRowId === undefined ? undefined : groups.find(({ rows }) => rows.some(isWritten))?.key;
  const follow = useEffectEvent(() => {
    if (!activeCell || document.activeElement !== document.body) return;
    findCell(body.current, activeCell)?.focus({ preventScroll: true });
  });
  useEffect(() => {
    if (group === undefined || group === null) return;
    // A menu that closes over the row gives the focus back first.
    const timer = setTimeout(() => follow());
    return () => clearTimeout(timer);
  }, [group]);
}
