/*
 * Lets rows be dragged by a handle to a new place. The start tells the view which row is dragged,
 * and lineOf turns each later event over the body into a row and one side of it. The drop works
 * out that place anew; the state only serves the mark that dropSide shows.
 */
import { type DragEvent, useState } from "react";
import type { Row } from "../../model/records.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { rowIdOf } from "./tableCells.ts";

const dragType = "text/norvi-db-row";

interface DropTarget {
  id: string;
  after: boolean;
}

/** Rows dragged by their handles to another place in the manual order. */
export function useRowDrag({ draggedRowId, dragRow, moveRow }: DatabaseView) {
  const [target, setTarget] = useState<DropTarget | null>(null);
  const end = () => {
    dragRow(null);
    setTarget(null);
  };
  /** The line under the pointer, unless it is the dragged one. */
  const lineOf = (event: DragEvent): DropTarget | null => {
    const line = event.target instanceof Element && event.target.closest<HTMLElement>("tr[data-row-id]");
    if (!line || draggedRowId === null || rowIdOf(line) === draggedRowId) return null;
    // In a line with top 200 and height 40, a pointer at 225 means after the row, and one at 220
    // or above means before it.
    const { top, height } = line.getBoundingClientRect();
    return { id: rowIdOf(line), after: event.clientY > top + height / 2 };
  };
  return {
    dropSide: (rowId: string) =>
      target?.id === rowId ? (target.after ? ("after" as const) : ("before" as const)) : undefined,
    handle: {
      onDragStart(event: DragEvent, row: Row) {
        event.stopPropagation();
        event.dataTransfer.setData(dragType, row.id);
        event.dataTransfer.effectAllowed = "move";
        const line = event.currentTarget.closest("tr");
        if (line) event.dataTransfer.setDragImage(line, 0, 0);
        dragRow(row.id);
      },
      onDragEnd: end,
    },
    /** For the body of the table. */
    drop: {
      onDragOver(event: DragEvent) {
        const next = lineOf(event);
        if (next) {
          // The browser allows a drop only where this is called, so the dragged row itself takes
          // none.
          event.preventDefault();
          event.dataTransfer.dropEffect = "move";
        }
        // Compared by value, since lineOf makes a new object for each event. Over the dragged row
        // next is null, which takes the mark away.
        if (next?.id !== target?.id || next?.after !== target?.after) setTarget(next);
      },
      onDrop(event: DragEvent) {
        const place = lineOf(event);
        if (!place || draggedRowId === null) return;
        event.preventDefault();
        moveRow(event.dataTransfer.getData(dragType) || draggedRowId, place.id, place.after);
        end();
      },
    },
  };
}
