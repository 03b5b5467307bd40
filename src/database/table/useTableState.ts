import { type RefObject, useState } from "react";
import type { ColumnType } from "../../model/records.ts";
import { idsBetween } from "./idsBetween.ts";

export interface ActiveCell {
  rowId: string;
  columnId: string;
}

/** What is open at a property: its menu, the panel of a relation or button, or its calculations. */
export interface OpenAtProperty {
  columnId: string;
  part: "menu" | "panel" | "calculation";
  /** What it hangs from, when that is not the heading itself. */
  anchorRef?: RefObject<HTMLElement | null>;
}

/** Where a new property is set up: those that lead elsewhere need more room than a menu. */
export const partFor = (type: ColumnType): OpenAtProperty["part"] =>
  type === "relation" || type === "button" ? "panel" : "menu";

/** Rows that were ticked, and the one that was ticked last. */
interface Selection {
  selectedIds: ReadonlySet<string>;
  lastId?: string;
}

const noIds: ReadonlySet<string> = new Set();

const toggled = (ids: ReadonlySet<string>, id: string) =>
  ids.has(id) ? new Set([...ids].filter((one) => one !== id)) : new Set([...ids, id]);

/**
 * What the view of a database keeps for its table, also while another layout is shown. None of it is
 * stored. Every function here may be called on a state that was drawn earlier.
 */
export function useTableState() {
  const [{ selectedIds }, setSelection] = useState<Selection>({ selectedIds: noIds });
  const [collapsedGroups, setCollapsedGroups] = useState(noIds);
  const [openAt, setOpenAt] = useState<OpenAtProperty | null>(null);
  const [editedTitleId, setEditedTitleId] = useState<string | null>(null);
  const [addedIds, setAddedIds] = useState(noIds);
  const [activeCell, setActiveCell] = useState<ActiveCell | null>(null);
  /** Two opposite corners, while several cells are selected. */
  const [range, setRange] = useState<{ start: ActiveCell; end: ActiveCell } | null>(null);
  const [hasFocus, setHasFocus] = useState(false);
  return {
    /** Rows that were ticked; some may not be shown by now. */
    selectedIds,
    select: (ids: Iterable<string>) => setSelection({ selectedIds: new Set(ids) }),
    /** Ticks a row or not. Given the rows as they are shown, ticks all from the one before to this. */
    toggleSelected: (rowId: string, shownIds: readonly string[] = []) =>
      setSelection(({ selectedIds: ids, lastId = "" }) => {
        const more = idsBetween(shownIds, lastId, rowId);
        return {
          selectedIds: more.length > 0 ? new Set([...ids, ...more]) : toggled(ids, rowId),
          lastId: rowId,
        };
      }),
    collapsedGroups,
    toggleGroup: (key: string) => setCollapsedGroups((keys) => toggled(keys, key)),
    openAt,
    setOpenAt,
    /** The row whose title is a text field. */
    editedTitleId,
    editTitle: setEditedTitleId,
    /** Rows that were added here: they stay drawn, however many rows stand before them. */
    addedIds,
    noteAdded: (rowId: string) => setAddedIds((ids) => new Set([...ids, rowId])),
    /** The title field of this row is left; another one may be open by then. */
    leaveTitle: (rowId: string) => setEditedTitleId((edited) => (edited === rowId ? null : edited)),
    /** The row that has the keyboard: it stays in its place meanwhile. */
    writtenRowId: editedTitleId ?? (hasFocus ? activeCell?.rowId : undefined),
    /** The focus came into the active cell, or left its row. */
    setHasFocus,
    activeCell,
    /** The cell that keys, the clipboard and the fill handle work on. */
    activate: (cell: ActiveCell | null) => {
      setRange(null);
      setActiveCell((current) =>
        current?.rowId === cell?.rowId && current?.columnId === cell?.columnId ? current : cell,
      );
    },
    /** The table goes. What somebody had open in it would take the keyboard when it comes back. */
    close: () => {
      setOpenAt(null);
      setEditedTitleId(null);
      setActiveCell(null);
      setRange(null);
      setHasFocus(false);
    },
    range,
    /** Selects the cells between two; the active one stays, wherever it is. */
    selectRange: (start: ActiveCell, end: ActiveCell) => setRange({ start, end }),
    /** Selects the active cell alone. */
    endRange: () => setRange(null),
  };
}

export type TableState = ReturnType<typeof useTableState>;
