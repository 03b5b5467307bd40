import type { PointerEvent as ReactPointerEvent } from "react";
import type { Column } from "../../model/records.ts";
import { resizedWidths } from "./tableWidths.ts";

/** How long a finger rests on a border until it takes hold of it. */
const restMs = 250;

/** A finger that moves on at once scrolls the table, so that no column changes by mistake. */
function whenRested(handle: HTMLElement, takeHold: () => void): void {
  const touching = new AbortController();
  const { signal } = touching;
  let isHeld = false;
  const timer = setTimeout(() => {
    isHeld = true;
    navigator.vibrate?.(10);
    takeHold();
  }, restMs);
  const refuse = (event: Event) => {
    if (isHeld) event.preventDefault();
  };
  handle.addEventListener("touchmove", refuse, { passive: false, signal });
  // It comes when the finger is lifted, and when the browser begins to scroll.
  const end = () => {
    clearTimeout(timer);
    touching.abort();
  };
  handle.addEventListener("lostpointercapture", end, { signal });
}

/** Lets a heading follow the pointer from its border; the table is drawn anew only when that ends. */
export function startColumnResize(
  event: ReactPointerEvent<HTMLElement>,
  columns: readonly Column[],
  column: Column,
  onResized: (width: number) => void,
): void {
  const handle = event.currentTarget;
  const heading = handle.closest("th");
  const table = handle.closest("table");
  if (event.button !== 0 || !heading || !table) return;
  event.preventDefault();
  const startX = event.clientX;
  // The border stands at the left of the column when the table runs from right to left.
  const direction = getComputedStyle(table).direction === "rtl" ? -1 : 1;
  // Under a scaled interface the pointer moves further than the column.
  const scale = heading.getBoundingClientRect().width / heading.offsetWidth || 1;
  let width = resizedWidths(columns, column, 0).column;

  const onMove = (move: PointerEvent) => {
    const widths = resizedWidths(columns, column, (direction * (move.clientX - startX)) / scale);
    width = widths.column;
    heading.style.inlineSize = `${width}px`;
    table.style.inlineSize = widths.table;
  };
  const onEnd = () => {
    handle.removeEventListener("pointermove", onMove);
    delete heading.dataset.resizing;
    if (width !== column.width) onResized(width);
  };
  const takeHold = () => {
    handle.setPointerCapture(event.pointerId);
    heading.dataset.resizing = "";
    handle.addEventListener("pointermove", onMove);
    handle.addEventListener("lostpointercapture", onEnd, { once: true });
  };
  if (event.pointerType === "touch") whenRested(handle, takeHold);
  else takeHold();
}
