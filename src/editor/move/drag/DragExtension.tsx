/*
 * Draws nothing and ties dragging to the life of the editor through three effects, each active
 * only where the list owns its drag, so nested editors don't follow the same pointer twice. Each
 * returns what the called function gives back as its cleanup.
 */
import { useEffect } from "react";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { BlockList, ListExtensionProps } from "../../blockList.ts";
import { beginWith } from "../beginWith.ts";
import { quietFrames } from "./quietFrames.ts";
import { watchTouchLift } from "./touchLift.ts";
import "../move.css";

const following = lazyCode(() => import("./followDrag.ts"), { isUrgent: true });

/**
 * If the code can't be loaded, the drag is ended, or the blocks would stay marked as dragged.
 */
const follow = (list: BlockList) =>
  beginWith(
    following,
    ({ followDrag }) => followDrag(list),
    () => list.drag.end(),
  );

/** Dragging for all editors of a page; the outermost one does the work. */
export function DragExtension({ list, drag }: ListExtensionProps) {
  const isDragging = drag.draggingIds.length > 0;
  useEffect(() => (isDragging && list.ownsDrag ? follow(list) : undefined), [list, isDragging]);
  useEffect(() => (list.ownsDrag ? watchTouchLift(list) : undefined), [list]);
  useEffect(() => (list.ownsDrag ? quietFrames() : undefined), [list]);
  return null;
}
