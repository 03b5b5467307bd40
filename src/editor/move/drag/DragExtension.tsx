import { useEffect } from "react";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { BlockList, ListExtensionProps } from "../../blockList.ts";
import { quietFrames } from "./quietFrames.ts";
import { watchTouchLift } from "./touchLift.ts";
import "../move.css";

const following = lazyCode(() => import("./followDrag.ts"), { isUrgent: true });

/** Follows a drag once the code for it is here; the answer ends that. */
function follow(list: BlockList): () => void {
  if (following.part) return following.part.followDrag(list);
  let isOver = false;
  let end = () => {};
  following.fetch().then(
    ({ followDrag }) => {
      if (!isOver) end = followDrag(list);
    },
    () => list.drag.end(),
  );
  return () => {
    isOver = true;
    end();
  };
}

/** Dragging for all editors of a page; the outermost one does the work. */
export function DragExtension({ list, drag }: ListExtensionProps) {
  const isDragging = drag.draggingIds.length > 0;
  useEffect(() => (isDragging && list.ownsDrag ? follow(list) : undefined), [list, isDragging]);
  useEffect(() => (list.ownsDrag ? watchTouchLift(list) : undefined), [list]);
  useEffect(() => (list.ownsDrag ? quietFrames() : undefined), [list]);
  return null;
}
