import { type MouseEvent, type PointerEvent, useRef } from "react";
import { followPointer } from "./followPointer.ts";
import { findCell, placeOf } from "./tableCells.ts";
import type { ActiveCell, TableState } from "./useTableState.ts";

/** The cell of a property at an element. */
function cellAt(target: EventTarget | null): ActiveCell | null {
  const place = placeOf(target);
  const columnId = place?.line.cells[place.index]?.dataset.liveCol;
  return place && columnId ? { rowId: place.line.dataset.rowId ?? "", columnId } : null;
}

const isSame = (a: ActiveCell, b: ActiveCell) => a.rowId === b.rowId && a.columnId === b.columnId;

/**
 * Selects cells with the mouse: from the active one to a press with Shift, or from a press to its release. For
 * the body of the table.
 */
export function useRangePress(table: TableState) {
  /** A press that selected cells does nothing else in the one where it was. */
  const isTaken = useRef(false);

  /** The cell itself takes the keyboard, so that keys and the clipboard work on the range. */
  const selectTo = (from: Element | null | undefined, start: ActiveCell, end: ActiveCell) => {
    if (from instanceof HTMLElement && document.activeElement !== from) from.focus({ preventScroll: true });
    document.getSelection()?.removeAllRanges();
    table.selectRange(start, end);
  };

  const followPress = (body: Element, start: ActiveCell, from: Element | null) => {
    // A text in which the press began would go on selecting its letters.
    const onSelect = (event: Event) => isTaken.current && event.preventDefault();
    document.addEventListener("selectstart", onSelect);
    followPointer(body, {
      onMove(x, y) {
        const under = document.elementFromPoint(x, y);
        const cell = body.contains(under) ? cellAt(under) : null;
        if (cell && (isTaken.current || !isSame(cell, start))) {
          isTaken.current = true;
          selectTo(from, start, cell);
        }
        return isTaken.current;
      },
      onEnd: () => document.removeEventListener("selectstart", onSelect),
    });
  };

  const swallow = (event: MouseEvent) => {
    // A press of a key counts as a click, too, and follows no press of the mouse.
    if (!isTaken.current || event.detail === 0) return;
    event.preventDefault();
    event.stopPropagation();
  };

  return {
    onPointerDownCapture(event: PointerEvent) {
      isTaken.current = false;
      const cell = event.button === 0 && event.pointerType === "mouse" ? cellAt(event.target) : null;
      if (!cell || !event.currentTarget.contains(event.target as Node)) return;
      const { activeCell } = table;
      if (event.shiftKey && activeCell && !isSame(activeCell, cell)) {
        isTaken.current = true;
        event.stopPropagation();
        selectTo(findCell(event.currentTarget, activeCell), activeCell, cell);
      } else if (!(event.target as Element).closest(".fill-handle")) {
        followPress(event.currentTarget, cell, (event.target as Element).closest("td"));
      }
    },
    onMouseDownCapture: swallow,
    onClickCapture: swallow,
  };
}
