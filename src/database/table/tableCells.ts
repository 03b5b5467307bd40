/*
 * How keys, pointers and the clipboard find their way among the cells on screen. A line of the table
 * stands for a row; its first cell holds the controls of the row, and those after it one property each.
 */

import type { ActiveCell } from "./useTableState.ts";

const lineSelector = "tr[data-row-id]";

export interface CellPlace {
  line: HTMLTableRowElement;
  index: number;
}

/** The cell of a row that an element stands in; null for the controls of the row and for anything else. */
export function placeOf(target: EventTarget | null): CellPlace | null {
  const cell = target instanceof Element ? target.closest("td") : null;
  const line = cell?.closest<HTMLTableRowElement>(lineSelector);
  return cell && line && cell.cellIndex > 0 ? { line, index: cell.cellIndex } : null;
}

/** Where a cell is drawn. */
export const findCell = (body: Element | null, { rowId, columnId }: ActiveCell): HTMLElement | null =>
  body?.querySelector<HTMLElement>(
    `[data-row-id="${CSS.escape(rowId)}"] > [data-live-col="${CSS.escape(columnId)}"]`,
  ) ?? null;

export const rowIdOf = (line: HTMLElement): string => line.dataset.rowId ?? "";

/** The rows of the table around an element, as they are drawn. */
export const shownRowIds = (element: Element): string[] =>
  Array.from(element.closest("tbody")?.querySelectorAll<HTMLElement>(lineSelector) ?? [], rowIdOf);

/** The next line that stands for a row, past the titles of groups. */
export function nextLine(line: Element, step: -1 | 1): HTMLTableRowElement | null {
  let next: Element | null = line;
  do next = step === 1 ? next.nextElementSibling : next.previousElementSibling;
  while (next && !next.matches(lineSelector));
  return next as HTMLTableRowElement | null;
}

/** How many rows down and how many cells along the line a key leads. */
type Step = readonly [rows: -1 | 0 | 1, cells: -1 | 0 | 1];

export function arrowStep(key: string, line: Element): Step | null {
  const isMirrored = getComputedStyle(line).direction === "rtl";
  switch (key) {
    case "ArrowUp":
      return [-1, 0];
    case "ArrowDown":
      return [1, 0];
    case "ArrowLeft":
      return [0, isMirrored ? 1 : -1];
    case "ArrowRight":
      return [0, isMirrored ? -1 : 1];
    default:
      return null;
  }
}

export function placeBeside({ line, index }: CellPlace, [rows, cells]: Step): CellPlace | null {
  const next = rows === 0 ? line : nextLine(line, rows);
  const at = index + cells;
  return next && at > 0 && at < next.cells.length - 1 ? { line: next, index: at } : null;
}

/** The line at a point of the window. */
export function lineAt(table: Element, x: number, y: number): HTMLTableRowElement | null {
  const line = document.elementFromPoint(x, y)?.closest<HTMLTableRowElement>(lineSelector);
  return line && table.contains(line) ? line : null;
}

/** Menus and pickers of a cell lie elsewhere in the document, and still belong to it. */
export const overPage = '.date-popover, [role="dialog"], [role="menu"], [role="listbox"]';

/** Whether the focus leaves the row of an element: not for a menu of the row, nor with the whole window. */
export function leavesRow({ target, relatedTarget }: Pick<FocusEvent, "target" | "relatedTarget">): boolean {
  if (relatedTarget === null) return document.activeElement !== target;
  const line = target instanceof Element ? target.closest(lineSelector) : null;
  return (
    relatedTarget instanceof Element && !line?.contains(relatedTarget) && !relatedTarget.closest(overPage)
  );
}

/** What the focus goes to in a cell. */
const controls = ['input:not([type="file"])', "textarea", "button"].map((name) => `${name}:enabled`).join();

/** Marks the button in place of which the title of a row is written. */
export const rowTitleMark = { "data-row-title": "" };
export const rowTitleSelector = "[data-row-title]";
/** Marks the title of a row that somebody else has just made. */
export const othersTitleMark = { "data-others-title": "" };
/** The title of a row that waits for one. */
export const untitledSelector = "[data-row-title]:not([data-others-title]) [data-empty-title]";
/** Marks the field in which a row gets its first title. */
export const newTitleMark = { "data-new-title": "" };
export const newTitleSelector = "[data-new-title]";
/** Marks the field that takes the title of the next row, where the one before was ended with Enter. */
export const nextTitleMark = { "data-next-title": "" };
export const nextTitleSelector = "[data-next-title]";
export const isRowTitle = (element: EventTarget | null): boolean =>
  element instanceof Element && element.matches(rowTitleSelector);

export const isTextField = (element: Element | null): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && !["checkbox", "radio", "file", "button"].includes(element.type));

/** Scrolls as little as it takes to see the whole cell of an element. */
export const showCell = (element: Element): void =>
  element.closest("td")?.scrollIntoView({ block: "nearest", inline: "nearest" });

/** Gives the keyboard to a cell itself, not to what stands in it. */
export function focusCell({ line, index }: CellPlace): void {
  const cell = line.cells[index];
  cell?.focus({ preventScroll: true });
  if (cell) showCell(cell);
}

/** Puts the keyboard into a cell, with its text selected; false when there is nothing to write or press. */
export function enterCell({ line, index }: CellPlace, editTitle: (rowId: string) => void): boolean {
  const control = line.cells[index]?.querySelector<HTMLElement>(controls);
  if (!control) return false;
  if (isRowTitle(control) && !line.closest(".page-locked")) {
    // What was written elsewhere counts before the title field opens.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    editTitle(rowIdOf(line));
    return true;
  }
  control.focus({ preventScroll: true });
  if (isTextField(control)) control.select();
  showCell(control);
  return true;
}

/** Goes on in the next cell that can be entered, in the order of reading. */
export function enterNextCell(from: CellPlace, step: -1 | 1, editTitle: (rowId: string) => void): boolean {
  let line: HTMLTableRowElement | null = from.line;
  let index = from.index + step;
  while (line) {
    for (; index > 0 && index < line.cells.length; index += step) {
      if (enterCell({ line, index }, editTitle)) return true;
    }
    line = nextLine(line, step);
    index = step === 1 ? 1 : (line?.cells.length ?? 0) - 1;
  }
  return false;
}
