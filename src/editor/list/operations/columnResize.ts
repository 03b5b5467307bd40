/*
 * Lets the pointer drag the border between two columns. The sizes and shares are measured once at
 * the start, and each move computes new shares from them, so rounding does not add up along the
 * way. Until release only the style of the grid changes; then the shares are stored in a single
 * edit.
 */
import type { PointerEvent } from "react";
import type { ColumnsBlock } from "../../../model/records.ts";
import type { BlockList } from "../../blockList.ts";
import { columnGridTemplate, columnWidths } from "../columnLayouts.ts";
import { changeBlockIn } from "../listEdits.ts";

/** The narrowest column in pixels. */
const minColumnWidth = 80;

/** Shares a row anew between two columns whose border the pointer moved by so many pixels. */
function movedWidths(
  widths: readonly number[],
  index: number,
  [left, right]: readonly [left: number, right: number],
  moved: number,
): number[] {
  // The two shares keep their sum, so the other columns are untouched. Shares 1 and 1 at 300
  // pixels each, moved by 60, give 360 of 600 pixels, thus 1.2 and 0.8.
  const both = (widths[index - 1] ?? 1) + (widths[index] ?? 1);
  const newLeft = Math.max(minColumnWidth, Math.min(left + moved, left + right - minColumnWidth));
  const share = newLeft / (left + right);
  return widths.with(index - 1, both * share).with(index, both * (1 - share));
}

/**
 * Resizes the columns beside a border while the pointer is held. Only the grid moves meanwhile; the
 * list changes once, at the end.
 */
export function startColumnResize(
  list: BlockList,
  event: PointerEvent,
  set: ColumnsBlock,
  index: number,
): void {
  const handle = event.currentTarget as HTMLElement;
  const column = handle.closest<HTMLElement>(".layout-column");
  const neighbour = column?.previousElementSibling;
  const grid = column?.parentElement;
  if (event.button !== 0 || !column || !neighbour || !grid) return;
  event.preventDefault();
  event.stopPropagation();

  const sizes = [neighbour.getBoundingClientRect().width, column.getBoundingClientRect().width] as const;
  // From right to left the earlier column stands on the right, so a move to the left must widen
  // it.
  const direction = getComputedStyle(grid).direction === "rtl" ? -1 : 1;
  const before = columnWidths(set);
  const from = event.clientX;
  let widths: number[] | null = null;

  const move = (next: globalThis.PointerEvent) => {
    widths = movedWidths(before, index, sizes, (next.clientX - from) * direction);
    grid.style.gridTemplateColumns = columnGridTemplate(widths);
  };
  const end = () => {
    handle.classList.remove("resizing");
    handle.removeEventListener("pointermove", move);
    handle.removeEventListener("pointerup", end);
    handle.removeEventListener("pointercancel", end);
    const stored = widths?.map((width) => Math.round(width * 1000) / 1000);
    // A press without a move leaves widths null, and no edit is made.
    if (!stored) return;
    const edit = changeBlockIn(list.blocks, set.id, (block) => {
      // Looks at the block as it is on release, since the list may have changed during the drag.
      if (block.type !== "columns") return block;
      const columns = block.columns.map((old, at) => ({ ...old, width: stored[at] ?? old.width ?? 1 }));
      return { ...block, columns };
    });
    list.edit(edit);
  };
  handle.setPointerCapture(event.pointerId);
  handle.classList.add("resizing");
  handle.addEventListener("pointermove", move);
  handle.addEventListener("pointerup", end);
  handle.addEventListener("pointercancel", end);
}
