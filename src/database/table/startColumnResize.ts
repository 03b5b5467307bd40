import type { PointerEvent as ReactPointerEvent } from "react";
import type { Column } from "../../model/records.ts";
import { resizedWidths } from "./tableWidths.ts";
import { takeHold } from "./takeHold.ts";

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
  takeHold(event, () => {
    handle.setPointerCapture(event.pointerId);
    heading.dataset.resizing = "";
    handle.addEventListener("pointermove", onMove);
    handle.addEventListener("lostpointercapture", onEnd, { once: true });
  });
}
