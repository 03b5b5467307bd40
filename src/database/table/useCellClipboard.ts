import { type RefObject, useEffect, useEffectEvent } from "react";
import { cellText } from "../../model/fileCells.ts";
import type { Column, Row } from "../../model/records.ts";
import { isPastableProperty } from "../engine/properties/propertyTypes.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { useUndoSteps } from "../views/useUndoSteps.ts";
import { cellClipboardType, pasteInColumn, pasteRange, readRange } from "./pasteCells.ts";
import { isTextField, overPage } from "./tableCells.ts";
import type { ActiveCell, TableState } from "./useTableState.ts";

interface CellsOnScreen {
  view: DatabaseView;
  table: TableState;
  /** The rows that are drawn, in their order. */
  drawnRowIds: readonly string[];
  /** Those behind them too, which a range fills. */
  allRowIds(): readonly string[];
}

const rowPeek = ".row-peek";

const writtenField = (): Element | null => {
  const { activeElement } = document;
  const isWritten = isTextField(activeElement) || (activeElement as HTMLElement | null)?.isContentEditable;
  return isWritten ? activeElement : null;
};

const hasSelection = (field: Element | null): boolean =>
  isTextField(field)
    ? field.selectionStart !== field.selectionEnd
    : document.getSelection()?.isCollapsed === false;

/** Copies and pastes the active cell, and lets go of it when somebody presses elsewhere. */
export function useCellClipboard(body: RefObject<HTMLElement | null>, cells: CellsOnScreen): void {
  const { activeCell } = cells.table;
  const asStep = useUndoSteps();

  /** The active cell, unless it is gone or a row that lies over the table has the clipboard. */
  const findCell = (): { row: Row; column: Column; element: Element } | null => {
    const { view } = cells;
    const row = view.block.rows.find(({ id }) => id === activeCell?.rowId);
    const column = view.visibleColumns.find(({ id }) => id === activeCell?.columnId);
    const element = activeCell && body.current?.querySelector(cellSelector(activeCell));
    const peek = document.querySelector(rowPeek);
    return row && column && element && (!peek || peek.contains(element)) ? { row, column, element } : null;
  };

  const onCopy = useEffectEvent((event: ClipboardEvent) => {
    const cell = event.clipboardData && !event.defaultPrevented && findCell();
    if (!cell) return;
    const field = writtenField();
    const isElsewhere = field !== null && !cell.element.contains(field);
    if (isElsewhere || hasSelection(field)) return;
    const value = cell.row.cells[cell.column.id] ?? "";
    event.preventDefault();
    event.clipboardData?.setData("text/plain", cellText(cell.column.type, value));
    event.clipboardData?.setData(cellClipboardType, JSON.stringify({ type: cell.column.type, value }));
  });

  const onPaste = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData } = event;
    // On a locked page nothing is pasted.
    const cell = clipboardData && !event.defaultPrevented && findCell();
    if (!cell || !isPastableProperty(cell.column)) return;
    const read = (type: string) => clipboardData.getData(type);
    const range = readRange(read);
    const field = writtenField();
    // A field takes text. Of a range it would make one line, so that goes into the cells.
    if (field && !(range && cell.element.contains(field))) return;
    event.preventDefault();
    const from = (ids: readonly string[], id: string) => ids.slice(ids.indexOf(id));
    const { view, drawnRowIds, allRowIds } = cells;
    if (range) {
      const columnIds = view.visibleColumns.map(({ id }) => id);
      const [rows, columns] = [from(allRowIds(), cell.row.id), from(columnIds, cell.column.id)];
      asStep(() => view.change((latest) => pasteRange(latest, range, rows, columns)));
    } else {
      view.setCells(cell.column.id, pasteInColumn(read, cell.column, from(drawnRowIds, cell.row.id)));
    }
  });

  const onPress = useEffectEvent(({ target }: PointerEvent) => {
    if (!(target instanceof Element) || body.current?.closest("table")?.contains(target)) return;
    const over = target.closest(overPage);
    if (!over || over.matches(rowPeek)) cells.table.activate(null);
  });

  const hasActiveCell = activeCell !== null;
  useEffect(() => {
    if (!hasActiveCell) return;
    const copy = (event: ClipboardEvent) => onCopy(event);
    const paste = (event: ClipboardEvent) => onPaste(event);
    const press = (event: PointerEvent) => onPress(event);
    document.addEventListener("copy", copy);
    document.addEventListener("paste", paste);
    document.addEventListener("pointerdown", press, true);
    return () => {
      document.removeEventListener("copy", copy);
      document.removeEventListener("paste", paste);
      document.removeEventListener("pointerdown", press, true);
    };
  }, [hasActiveCell]);
}

const cellSelector = ({ rowId, columnId }: ActiveCell) =>
  `[data-row-id="${CSS.escape(rowId)}"] > [data-live-col="${CSS.escape(columnId)}"]`;
