import { type RefObject, useEffect } from "react";

/** The line of a row at a height of the window. */
function lineAtHeight(body: HTMLTableSectionElement | null, y: number): HTMLElement | null {
  let [first, last] = [0, (body?.rows.length ?? 0) - 1];
  while (first <= last) {
    const middle = (first + last) >> 1;
    const line = body?.rows[middle] as HTMLTableRowElement;
    const { top, bottom } = line.getBoundingClientRect();
    if (y < top) last = middle - 1;
    else if (y >= bottom) first = middle + 1;
    else return line.dataset.rowId === undefined ? null : line;
  }
  return null;
}

/**
 * Marks the row at the height of the pointer, also when the pointer is beside the table or the page scrolls
 * under it: its controls stand in the margin. The mark is set on the line itself, so that nothing is drawn
 * anew while the pointer moves.
 */
export function useHoveredRow(body: RefObject<HTMLTableSectionElement | null>): void {
  useEffect(() => {
    let height: number | null = null;
    let hovered: HTMLElement | null = null;

    const mark = () => {
      const line = height === null ? null : lineAtHeight(body.current, height);
      if (line === hovered) return;
      delete hovered?.dataset.hovered;
      hovered = line;
      if (line) line.dataset.hovered = "";
    };
    const onMove = ({ clientY, pointerType }: PointerEvent) => {
      if (pointerType === "touch") return;
      height = clientY;
      mark();
    };
    document.addEventListener("pointermove", onMove, { passive: true });
    document.addEventListener("scroll", mark, { capture: true, passive: true });
    return () => {
      document.removeEventListener("pointermove", onMove);
      document.removeEventListener("scroll", mark, { capture: true });
    };
  }, [body]);
}
