import { useEffect } from "react";
import type { ListExtensionProps } from "../../blockList.ts";
import { followDrag } from "./followDrag.ts";
import { quietFrames } from "./quietFrames.ts";
import { watchTouchLift } from "./touchLift.ts";
import "../move.css";

/** Dragging for all editors of a page; the outermost one does the work. */
export function DragExtension({ list, drag }: ListExtensionProps) {
  const isDragging = drag.draggingIds.length > 0;
  useEffect(() => (isDragging && list.ownsDrag ? followDrag(list) : undefined), [list, isDragging]);
  useEffect(() => (list.ownsDrag ? watchTouchLift(list) : undefined), [list]);
  useEffect(() => (list.ownsDrag ? quietFrames() : undefined), [list]);
  return null;
}
