import type { KeyboardEvent } from "react";
import { marks } from "../../seams/blockMarks.ts";
import { isImeKey, isPlainKey } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import {
  type CellPlace,
  enterCell,
  enterNextCell,
  isRowTitle,
  isTextField,
  nextLine,
  placeOf,
  rowIdOf,
} from "./tableCells.ts";

export interface TableKeyActions {
  insertRowBelow(rowId: string): void;
  showRow(rowId: string): void;
  removeRow(rowId: string): void;
  /** Opens the title field of a row; null closes it. */
  editTitle(rowId: string | null): void;
  clearCell(rowId: string, columnId: string): void;
  /** Absent while the rows keep an order of their own. */
  moveRow?(rowId: string, targetId: string, after: boolean): void;
}

/** Carries on in the text of the page that stands next to the table. */
function leaveIntoPage(table: Element, step: -1 | 1): void {
  const side = step === 1 ? Node.DOCUMENT_POSITION_FOLLOWING : Node.DOCUMENT_POSITION_PRECEDING;
  const texts = [...document.querySelectorAll<HTMLElement>(marks.editable)].filter(
    (text) => table.compareDocumentPosition(text) & side && text.checkVisibility(),
  );
  const text = texts.at(step === 1 ? 0 : -1);
  text?.focus();
  if (step === 1 || !text) return;
  if (text instanceof HTMLTextAreaElement) text.setSelectionRange(text.value.length, text.value.length);
  else {
    document.getSelection()?.selectAllChildren(text);
    document.getSelection()?.collapseToEnd();
  }
}

/** Whether an arrow key still has somewhere to go in a text of several lines. */
function movesWithinText(field: EventTarget, step: -1 | 1): boolean {
  if (!(field instanceof HTMLTextAreaElement)) return false;
  const { selectionStart, selectionEnd, value } = field;
  return step === -1 ? selectionStart !== 0 || selectionEnd !== 0 : selectionStart !== value.length;
}

/** Up, down, and Enter in a text, which goes down. */
function moveInColumn(event: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const { key, target } = event;
  const isEnter = key === "Enter";
  const step = key === "ArrowUp" ? -1 : 1;
  if (!isEnter && movesWithinText(target, step)) return false;
  const line = nextLine(place.line, step);
  if (line) enterCell({ line, index: place.index }, actions.editTitle);
  else if (!isEnter) leaveIntoPage(event.currentTarget, step);
  else if (place.index === 1) {
    actions.editTitle(null);
    // The title is a button again once it is drawn.
    requestAnimationFrame(() => place.line.cells[1]?.querySelector("button")?.focus());
  }
  return true;
}

/** The cells around one, as the arrows reach them. */
function cellBeside({ line, index }: CellPlace, key: string): HTMLElement | null | undefined {
  const isMirrored = getComputedStyle(line).direction === "rtl";
  switch (key) {
    case "ArrowUp":
    case "ArrowDown":
      return nextLine(line, key === "ArrowUp" ? -1 : 1)?.cells[index];
    case "ArrowLeft":
    case "ArrowRight": {
      const at = index + ((key === "ArrowRight") === isMirrored ? -1 : 1);
      return at > 0 && at < line.cells.length - 1 ? line.cells[at] : null;
    }
    default:
      return null;
  }
}

/**
 * Keys while a cell itself has the focus, after a press on its edge or Escape in its field: they work on the
 * cell, and what is typed replaces what it holds.
 */
function takeCellKey({ key }: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const beside = cellBeside(place, key);
  if (beside) beside.focus();
  else if (place.line.closest(".page-locked")) return false;
  else if (key === "Enter") enterCell(place, actions.editTitle);
  else if (key === "Delete" || key === "Backspace") {
    actions.clearCell(rowIdOf(place.line), place.line.cells[place.index]?.dataset.liveCol ?? "");
  } else {
    // The letter itself goes into the field that has the focus by then.
    if (key.length === 1 && key !== " ") enterCell(place, actions.editTitle);
    return false;
  }
  return true;
}

/** Carries the row past the one above or below it. */
function carryRow(
  { nativeEvent }: KeyboardEvent,
  { line }: CellPlace,
  moveRow: TableKeyActions["moveRow"],
): boolean {
  const step = matchesShortcut(nativeEvent, "moveBlockUp")
    ? -1
    : matchesShortcut(nativeEvent, "moveBlockDown") && 1;
  const target = step && nextLine(line, step);
  if (!target || !moveRow) return false;
  moveRow(rowIdOf(line), rowIdOf(target), step === 1);
  return true;
}

/** A letter on a title that only has the focus goes on in its text: nothing that stands there is lost. */
function writeOnInTitle({ line }: CellPlace, editTitle: TableKeyActions["editTitle"]): void {
  editTitle(rowIdOf(line));
  // The field stands there before the letter arrives, with all of its text selected.
  queueMicrotask(() => {
    const field = line.cells[1]?.querySelector("input");
    field?.setSelectionRange(field.value.length, field.value.length);
  });
}

function takeKey(event: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const { key, nativeEvent, target } = event;
  const rowId = rowIdOf(place.line);
  if (matchesShortcut(nativeEvent, "newRow")) {
    if (target instanceof HTMLElement) target.blur();
    actions.insertRowBelow(rowId);
    return true;
  }
  if (matchesShortcut(nativeEvent, "openRow")) {
    actions.showRow(rowId);
    return true;
  }
  if (matchesShortcut(nativeEvent, "deleteRow")) {
    const line = nextLine(place.line, 1) ?? nextLine(place.line, -1);
    actions.removeRow(rowId);
    if (line) enterCell({ line, index: place.index }, actions.editTitle);
    return true;
  }
  if (matchesShortcut(nativeEvent, "renameRow") && isRowTitle(target)) {
    actions.editTitle(rowId);
    return true;
  }
  if (carryRow(event, place, actions.moveRow)) return true;
  if (!isPlainKey(event)) return false;
  if (key === "Tab") return enterNextCell(place, event.shiftKey ? -1 : 1, actions.editTitle);
  if (event.shiftKey) return false;
  if (target === place.line.cells[place.index]) return takeCellKey(event, place, actions);
  if (key === "Escape" && isTextField(target as Element)) {
    place.line.cells[place.index]?.focus();
    return true;
  }
  if (isRowTitle(target) && key.length === 1 && key !== " ") {
    writeOnInTitle(place, actions.editTitle);
    return false;
  }
  const isColumnKey =
    key === "ArrowUp" || key === "ArrowDown" || (key === "Enter" && isTextField(target as Element));
  return isColumnKey && moveInColumn(event, place, actions);
}

/** The keys of the table's body. Menus that open in a cell are drawn elsewhere and keep their own. */
export function handleTableKey(event: KeyboardEvent, actions: TableKeyActions): void {
  const isInside = event.currentTarget.contains(event.target as Node);
  const place = isInside && !isImeKey(event.nativeEvent) ? placeOf(event.target) : null;
  if (place && takeKey(event, place, actions)) event.preventDefault();
}
