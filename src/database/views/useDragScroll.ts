import { type RefObject, useEffect } from "react";

/** Pixels from an edge at which a drag begins to scroll. */
const edge = 80;
const [slowest, fastest] = [6, 36];

/** Pixels for one frame, by the distance of the pointer inside an edge; negative outside of it. */
function scrollSpeed(distance: number): number {
  if (distance >= edge) return 0;
  return Math.round(slowest + (Math.min(edge, edge - distance) / edge) * (fastest - slowest));
}

/** What scrolls a page, or the page of a row. */
export const scrollAreas = ".page-scroll, .row-peek-scroll";

export function scrollPage(layout: Element, y: number): void {
  const area = layout.closest(scrollAreas);
  const { top, bottom } = area?.getBoundingClientRect() ?? { top: 0, bottom: window.innerHeight };
  const step = scrollSpeed(bottom - y) - scrollSpeed(y - top);
  if (step !== 0) (area ?? document.scrollingElement)?.scrollBy({ top: step, behavior: "instant" });
}

/** A board from this width on scrolls at full speed: on a phone the one column in sight would be gone at once. */
const fullWidth = 640;

export function scrollSideways(board: Element, { x, y }: { x: number; y: number }): void {
  const { left, right, top, bottom, width } = board.getBoundingClientRect();
  const share = Math.min(1, width / fullWidth);
  const speed = (distance: number) => Math.round(scrollSpeed(distance / share) * share);
  const step = y < top || y > bottom ? 0 : speed(right - x) - speed(x - left);
  if (step !== 0) board.scrollBy({ left: step, behavior: "instant" });
}

/**
 * Scrolls while a row is dragged near an edge: the page up and down, and sideways what carries
 * `data-drag-scroll`, as the columns of a board do. `dragRow` hears when the drag was over without a word.
 */
export function useDragScroll(
  layout: RefObject<HTMLElement | null>,
  isDragging: boolean,
  dragRow: (rowId: null) => void,
): void {
  useEffect(() => {
    if (!isDragging) return;
    let pointer: { x: number; y: number } | null = null;
    let frame = 0;
    const scroll = () => {
      frame = requestAnimationFrame(scroll);
      const { current } = layout;
      if (!pointer || !current) return;
      scrollPage(current, pointer.y);
      const board = current.querySelector("[data-drag-scroll]");
      if (board) scrollSideways(board, pointer);
    };
    const follow = ({ clientX, clientY }: DragEvent) => {
      pointer = { x: clientX, y: clientY };
    };
    const forget = () => {
      pointer = null;
    };
    // When others moved or removed the row meanwhile, browsers do not tell of the end.
    const endLostDrag = ({ buttons }: PointerEvent) => buttons === 0 && dragRow(null);
    frame = requestAnimationFrame(scroll);
    document.addEventListener("pointermove", endLostDrag);
    document.addEventListener("dragover", follow, true);
    document.addEventListener("drop", forget, true);
    document.addEventListener("dragend", forget, true);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener("pointermove", endLostDrag);
      document.removeEventListener("dragover", follow, true);
      document.removeEventListener("drop", forget, true);
      document.removeEventListener("dragend", forget, true);
    };
  }, [layout, isDragging, dragRow]);
}
