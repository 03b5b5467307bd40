import { type RefObject, useEffect, useEffectEvent } from "react";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { Column, Row } from "../../model/records.ts";
import { isColumnOfCells } from "../../model/text/tabbedCells.ts";
import { useRefusal } from "../cells/useRefusal.ts";
import { isPastableProperty } from "../engine/properties/propertyTypes.ts";
import { isAmount } from "../engine/reading/readNumber.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { useUndoSteps } from "../views/useUndoSteps.ts";
import { type CellRange, clearRange, copyCell, copyRange, isSingleCell } from "./cellRange.ts";
import {
  cellClipboardType,
  pasteEverywhere,
  pasteInColumn,
  pasteLines,
  pasteRange,
  readCopied,
  readRange,
} from "./pasteCells.ts";
import { findCell, isTextField, overPage } from "./tableCells.ts";
import type { TableState } from "./useTableState.ts";

interface CellsOnScreen {
  view: DatabaseView;
  table: TableState;
  /** What is selected: at least the active cell. */
  selected: CellRange;
  /** All rows in their order, drawn or not. */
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

/** Copies, cuts and pastes the selected cells, and lets go of it when somebody presses elsewhere. */
export function useCellClipboard(body: RefObject<HTMLElement | null>, cells: CellsOnScreen): void {
  const { activeCell } = cells.table;
  const asStep = useUndoSteps();
  const refuse = useRefusal();

  /** The active cell, unless it is gone or a row that lies over the table has the clipboard. */
  const findActive = (): { row: Row; column: Column; element: Element } | null => {
    const { view } = cells;
    const row = view.block.rows.find(({ id }) => id === activeCell?.rowId);
    const column = view.visibleColumns.find(({ id }) => id === activeCell?.columnId);
    const element = activeCell && findCell(body.current, activeCell);
    const peek = document.querySelector(rowPeek);
    return row && column && element && (!peek || peek.contains(element)) ? { row, column, element } : null;
  };

  const onCopy = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData } = event;
    const cell = clipboardData && !event.defaultPrevented && findActive();
    if (!cell) return;
    const field = writtenField();
    const isElsewhere = field !== null && !cell.element.contains(field);
    if (isElsewhere || hasSelection(field)) return;
    const { view, selected } = cells;
    // In a text that is being written, without letters selected, there is nothing to cut.
    if (event.type === "cut" && field) return;
    event.preventDefault();
    if (isSingleCell(selected)) {
      const { text, stored } = copyCell(view, cell.row, cell.column);
      clipboardData.setData("text/plain", text);
      clipboardData.setData(cellClipboardType, JSON.stringify(stored));
    } else {
      const { texts, html, stored } = copyRange(view, selected);
      clipboardData.setData("text/plain", texts);
      clipboardData.setData("text/html", html);
      clipboardData.setData(cellClipboardType, JSON.stringify(stored));
    }
    if (event.type === "cut") asStep(() => view.change((latest) => clearRange(latest, selected)));
  });

  const onPaste = useEffectEvent((event: ClipboardEvent) => {
    const { clipboardData } = event;
    // On a locked page nothing is pasted.
    const cell = clipboardData && !event.defaultPrevented && findActive();
    const { view, selected, allRowIds } = cells;
    const isOne = isSingleCell(selected);
    if (!cell || (isOne && !isPastableProperty(cell.column))) return;
    const read = (type: string) => clipboardData.getData(type);
    const range = readRange(read);
    const field = writtenField();
    const text = read("text/plain");
    const lines = pasteLines(text);
    // A cell for one number has no use for several.
    const isNumber = cellFormOf(cell.column.type) === "number";
    const isColumn = isNumber ? lines.length > 1 : !read("text/html") && isColumnOfCells(text);
    const isCells = range !== null || isColumn;
    // A field takes text. Of several cells it would make one line, so those go into cells.
    if (field && !(isCells && cell.element.contains(field))) return;
    event.preventDefault();
    // Whoever writes "$1,200" into a field may have copied "for 12 months" below it.
    if (field && isNumber && !range && !lines.every((line) => line.trim() === "" || isAmount(line)))
      return refuse(cell.column.type);
    const from = (ids: readonly string[], id: string) => ids.slice(ids.indexOf(id));
    const [firstRow = cell.row.id] = selected.rowIds;
    const [firstColumn = cell.column.id] = selected.columnIds;
    const copied = readCopied(read);
    const rowIds = from(allRowIds(), firstRow);
    if (range) {
      const columnIds = view.visibleColumns.map(({ id }) => id);
      const columns = from(columnIds, firstColumn);
      asStep(() => view.change((latest) => pasteRange(latest, range, rowIds, columns, copied)));
    } else if (!isOne && lines.length === 1) {
      // One value goes into every selected cell.
      asStep(() => view.change((latest) => pasteEverywhere(latest, selected, text, copied)));
    } else {
      const values = pasteInColumn(read, cell.column, rowIds);
      view.setCells(cell.column.id, values);
      if (values.size < Math.min(lines.length, rowIds.length)) refuse(cell.column.type);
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
    document.addEventListener("cut", copy);
    document.addEventListener("paste", paste);
    document.addEventListener("pointerdown", press, true);
    return () => {
      document.removeEventListener("copy", copy);
      document.removeEventListener("cut", copy);
      document.removeEventListener("paste", paste);
      document.removeEventListener("pointerdown", press, true);
    };
  }, [hasActiveCell]);
}
