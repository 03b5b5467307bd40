/*
 * Lets the headings of a table be dragged to reorder its columns. The handlers from dragOf sit on
 * each heading: the start keeps the column's id in the state, and passing over headings sets the
 * target, a column and one side of it. Those in drop sit on the table around them: they accept the
 * drag and hand the last target to moveProperty. Drop and dragend both clear the state.
 */
import { type DragEvent, useState } from "react";
import type { Column, DatabaseBlock } from "../../model/records.ts";
import { moveById } from "../engine/rows/moveById.ts";
import type { DatabaseView } from "../views/databaseView.ts";

const dragType = "text/norvi-column";

interface DropTarget {
  id: string;
  after: boolean;
}

/** Whether the pointer is in the half of an element where its line ends. */
function isPastMiddle(event: DragEvent<HTMLElement>): boolean {
  // With left 100 and width 80 the middle is at 140: a pointer at 150 is past it from left to
  // right, but not from right to left.
  const { left, width } = event.currentTarget.getBoundingClientRect();
  const isInRightHalf = event.clientX > left + width / 2;
  return getComputedStyle(event.currentTarget).direction === "rtl" ? !isInRightHalf : isInRightHalf;
}

/** The title property stays first, whatever is moved. */
export function moveProperty(database: DatabaseBlock, id: string, { id: targetId, after }: DropTarget) {
  // A drop on the title always counts as after it, so c on the first half of name gives name c a
  // b. When nothing can move, the same object comes back.
  const [title] = database.columns;
  const columns =
    id === title?.id ? null : moveById(database.columns, id, targetId, after || targetId === title?.id);
  return columns ? { ...database, columns } : database;
}

/** Headings dragged to another place among the properties. */
export function usePropertyDrag({ block, change }: DatabaseView) {
  const [dragged, setDragged] = useState<string | null>(null);
  const [target, setTarget] = useState<DropTarget | null>(null);
  const end = () => {
    setDragged(null);
    setTarget(null);
  };
  /** For the whole table: a heading that is carried on to its edge lands where the mark is. */
  const drop = {
    onDragOver(event: DragEvent) {
      if (dragged === null) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "move";
    },
    onDrop(event: DragEvent) {
      const id = event.dataTransfer.getData(dragType) || dragged;
      if (dragged === null || !id) return;
      event.preventDefault();
      // Without a target, as over the dragged heading itself, the drag ends with no change.
      if (target) change((latest) => moveProperty(latest, id, target));
      end();
    },
  };
  const dragOf = (column: Column) => ({
    isDragged: dragged === column.id,
    dropSide:
      target?.id === column.id ? (target.after ? ("after" as const) : ("before" as const)) : undefined,
    onDragStart(event: DragEvent) {
      event.stopPropagation();
      event.dataTransfer.setData(dragType, column.id);
      event.dataTransfer.effectAllowed = "move";
      setDragged(column.id);
    },
    onDragEnd: end,
    onDragOver(event: DragEvent<HTMLElement>) {
      if (dragged === null) return;
      const after = column.id === block.columns[0]?.id || isPastMiddle(event);
      // This event fires again and again while the pointer rests, so the state gets a new object
      // only when the column or the side differs.
      if (dragged === column.id) setTarget(null);
      else if (target?.id !== column.id || target.after !== after) setTarget({ id: column.id, after });
    },
  });
  return { drop, dragOf };
}
