import { scrollPage, scrollSideways } from "../views/useDragScroll.ts";

interface PointerPath {
  /** Hears where the pointer is, also when only the table moved under it. False: it drags nothing yet. */
  onMove(x: number, y: number): boolean;
  onRelease?(event: PointerEvent): void;
  /** In any case, also when the press was broken off. */
  onEnd?(): void;
}

/** Follows a press in a table to its release. Near an edge the page and the table scroll on. */
export function followPointer(table: Element, { onMove, onRelease, onEnd }: PointerPath): void {
  const following = new AbortController();
  const { signal } = following;
  let pointer = { x: 0, y: 0 };
  let isDragging = false;
  let frame = 0;
  const scroll = () => {
    frame = requestAnimationFrame(scroll);
    if (!isDragging) return;
    const { top, left } = table.getBoundingClientRect();
    scrollPage(table, pointer.y);
    const frameOfTable = table.closest(".database-table-scroll");
    if (frameOfTable) scrollSideways(frameOfTable, pointer);
    const after = table.getBoundingClientRect();
    if (after.top !== top || after.left !== left) onMove(pointer.x, pointer.y);
  };
  const end = () => {
    following.abort();
    cancelAnimationFrame(frame);
    onEnd?.();
  };
  const follow = ({ clientX, clientY }: PointerEvent) => {
    pointer = { x: clientX, y: clientY };
    isDragging = onMove(clientX, clientY);
  };
  const release = (event: PointerEvent) => {
    end();
    onRelease?.(event);
  };
  frame = requestAnimationFrame(scroll);
  window.addEventListener("pointermove", follow, { signal });
  window.addEventListener("pointerup", release, { signal });
  window.addEventListener("pointercancel", end, { signal });
  window.addEventListener("dragstart", end, { signal });
}
