import { useState } from "react";
import type { ColumnType } from "../../model/records.ts";

export interface ActiveCell {
  rowId: string;
  columnId: string;
}

/** What is open at a property: its menu, the panel of a relation or button, or its calculations. */
export interface OpenAtProperty {
  columnId: string;
  part: "menu" | "panel" | "calculation";
}

/** Where a new property is set up: those that lead elsewhere need more room than a menu. */
export const partFor = (type: ColumnType): OpenAtProperty["part"] =>
  type === "relation" || type === "button" ? "panel" : "menu";

const noIds: ReadonlySet<string> = new Set();

const toggled = (ids: ReadonlySet<string>, id: string) =>
  ids.has(id) ? new Set([...ids].filter((one) => one !== id)) : new Set([...ids, id]);

/**
 * What the view of a database keeps for its table, also while another layout is shown. None of it is
 * stored. Every function here may be called on a state that was drawn earlier.
 */
export function useTableState() {
  const [selectedIds, setSelectedIds] = useState(noIds);
  const [collapsedGroups, setCollapsedGroups] = useState(noIds);
  const [openAt, setOpenAt] = useState<OpenAtProperty | null>(null);
  const [editedTitleId, setEditedTitleId] = useState<string | null>(null);
  const [activeCell, setActiveCell] = useState<ActiveCell | null>(null);
  /** The corner opposite the active cell, while several are selected. */
  const [rangeEnd, setRangeEnd] = useState<ActiveCell | null>(null);
  const [hasFocus, setHasFocus] = useState(false);
  return {
    /** Rows that were ticked; some may not be shown by now. */
    selectedIds,
    select: (ids: Iterable<string>) => setSelectedIds(new Set(ids)),
    toggleSelected: (rowId: string) => setSelectedIds((ids) => toggled(ids, rowId)),
    collapsedGroups,
    toggleGroup: (key: string) => setCollapsedGroups((keys) => toggled(keys, key)),
    openAt,
    setOpenAt,
    /** The row whose title is a text field. */
    editedTitleId,
    editTitle: setEditedTitleId,
    /** The title field of this row is left; another one may be open by then. */
    leaveTitle: (rowId: string) => setEditedTitleId((edited) => (edited === rowId ? null : edited)),
    /** The row that has the keyboard: it stays in its place meanwhile. */
    writtenRowId: editedTitleId ?? (hasFocus ? activeCell?.rowId : undefined),
    /** The focus came into the active cell, or left its row. */
    setHasFocus,
    activeCell,
    /** The cell that keys, the clipboard and the fill handle work on. */
    activate: (cell: ActiveCell | null) => {
      setRangeEnd(null);
      setActiveCell((current) =>
        current?.rowId === cell?.rowId && current?.columnId === cell?.columnId ? current : cell,
      );
    },
    rangeEnd,
    /** Selects the cells from the active one to this. */
    extendTo: setRangeEnd,
  };
}

export type TableState = ReturnType<typeof useTableState>;
