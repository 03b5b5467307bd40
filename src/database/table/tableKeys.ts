import type { KeyboardEvent } from "react";
import { marks } from "../../seams/blockMarks.ts";
import { isImeKey, isPlainKey, keyLetter } from "../../ui/shortcuts/keyCombos.ts";
import { matchesShortcut } from "../../ui/shortcuts/shortcutOverrides.ts";
import {
  arrowStep,
  type CellPlace,
  enterCell,
  enterNextCell,
  focusCell,
  isRowTitle,
  isTextField,
  newTitleSelector,
  nextLine,
  nextTitleSelector,
  placeBeside,
  placeOf,
  rowIdOf,
  untitledSelector,
} from "./tableCells.ts";

export interface TableKeyActions {
  insertRowBelow(rowId: string): void;
  showRow(rowId: string): void;
  removeRow(rowId: string): void;
  /** Opens the title field of a row; null closes it. */
  editTitle(rowId: string | null): void;
  /** Draws more rows at once, if there are any. */
  drawMore(): void;
  /** Empties the selected cells. */
  clearCells(): void;
  selectAll(): void;
  /** Selects so many more rows and cells, seen from the active one. */
  extendRange(step: readonly [rows: number, cells: number]): void;
  /** Selects the active cell alone; false when nothing else was selected. */
  endRange(): boolean;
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

/** Leaves the title field of a row: whoever writes on there writes the next row. */
function endTitle({ line }: CellPlace, editTitle: TableKeyActions["editTitle"]): void {
  editTitle(null);
  // The other field is there before the next key arrives.
  queueMicrotask(() => line.querySelector<HTMLElement>(nextTitleSelector)?.focus({ preventScroll: true }));
}

/** Whether Enter would lead from a new row into a title that is there or just written, to be replaced. */
const endsNewRow = (field: Element, next: Element) =>
  field.matches(newTitleSelector) && !next.querySelector(untitledSelector);

/** Up, down, and Enter in a text, which goes down. */
function moveInColumn(event: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const { key, target } = event;
  const isEnter = key === "Enter";
  const step = key === "ArrowUp" ? -1 : 1;
  if (!isEnter && movesWithinText(target, step)) return false;
  const line = nextLine(place.line, step);
  if (line && !(isEnter && endsNewRow(target as Element, line))) {
    enterCell({ line, index: place.index }, actions.editTitle);
  } else if (!isEnter) leaveIntoPage(event.currentTarget, step);
  else if (place.index === 1) endTitle(place, actions.editTitle);
  return true;
}

/** Whether what has the focus in a cell stands for all of it, and not for a place among its letters. */
const isWholeCell = (target: Element) =>
  !isTextField(target) || (target.selectionStart === 0 && target.selectionEnd === target.value.length);

/** The field in which "Select all" was pressed since it has the focus. */
let selectedField: Element | null = null;

/**
 * Whether "Select all" takes every cell. In a field the first press takes its text, also where that is selected
 * already or missing: whoever writes on means this cell.
 */
function selectsCells(target: Element): boolean {
  if (!isTextField(target) || (target === selectedField && isWholeCell(target))) return true;
  selectedField = target;
  target.addEventListener("blur", () => (selectedField = null), { once: true });
  return false;
}

/** Goes into a cell behind what stands there, so that nothing of it is lost. */
function writeOn(place: CellPlace, editTitle: TableKeyActions["editTitle"]): void {
  enterCell(place, editTitle);
  // The field of a title stands there before the letter arrives, with all of its text selected.
  queueMicrotask(() => {
    const field = place.line.cells[place.index]?.querySelector("input, textarea");
    if (field && isTextField(field)) field.setSelectionRange(field.value.length, field.value.length);
  });
}

/** What a key does that goes into a cell. The answer says whether the key has done its work by then. */
function takeIntoCell(place: CellPlace, key: string, editTitle: TableKeyActions["editTitle"]): boolean {
  if (!enterCell(place, editTitle)) return false;
  const { activeElement: control } = document;
  const isControl = place.line.cells[place.index]?.contains(control) && !isTextField(control);
  // The letter itself goes into the field that has the focus by then.
  if (!isControl || !(control instanceof HTMLElement)) return key === "Enter";
  if (key === " " || (key === "Enter" && control.ariaHasPopup)) control.click();
  // What is chosen in a menu is searched for there.
  else if (key !== "Enter") control.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
  return key === " " || key === "Enter";
}

/**
 * Keys while a cell itself has the focus, after a press on its edge or Escape in its field: they work on the
 * selected cells, and what is typed replaces what the cell holds.
 */
function takeCellKey({ key }: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const step = arrowStep(key, place.line);
  const beside = step && placeBeside(place, step);
  if (beside) focusCell(beside);
  else if (key === "Escape") return actions.endRange();
  else if (place.line.closest(".page-locked")) return false;
  else if (key === "Delete" || key === "Backspace") actions.clearCells();
  else if (key === "Enter" || key.length === 1) return takeIntoCell(place, key, actions.editTitle);
  else return false;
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

/** Leads on beside a row that undo takes away: the arrows would be lost with it. */
function stayBeside({ line, index }: CellPlace): void {
  const beside = nextLine(line, -1) ?? nextLine(line, 1);
  // The table is drawn by then.
  setTimeout(() => {
    if (beside && !line.isConnected && document.activeElement === document.body)
      focusCell({ line: beside, index });
  });
}

function takeKey(event: KeyboardEvent, place: CellPlace, actions: TableKeyActions): boolean {
  const { key, nativeEvent, target } = event;
  const rowId = rowIdOf(place.line);
  if (["undo", "redo"].some((id) => matchesShortcut(nativeEvent, id))) stayBeside(place);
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
  const cell = place.line.cells[place.index];
  const isAtTitle = isRowTitle(target) || (target as Element).matches(nextTitleSelector);
  if (matchesShortcut(nativeEvent, "renameRow") && (isAtTitle || target === cell)) {
    writeOn(place, actions.editTitle);
    return true;
  }
  if (carryRow(event, place, actions.moveRow)) return true;
  const isWhole = isWholeCell(target as Element);
  const hasMod = (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey;
  if (hasMod && keyLetter(nativeEvent) === "a") {
    const takesCells = selectsCells(target as Element);
    if (takesCells) actions.selectAll();
    return takesCells;
  }
  if (!isPlainKey(event)) return false;
  // Whoever goes on from the last row that is drawn finds the next one there.
  if (["ArrowDown", "Enter", "Tab"].includes(key) && !nextLine(place.line, 1)) actions.drawMore();
  if (key === "Tab") return enterNextCell(place, event.shiftKey ? -1 : 1, actions.editTitle);
  const step = isWhole ? arrowStep(key, place.line) : null;
  if (event.shiftKey) {
    if (!step) return false;
    if (target !== cell) cell?.focus();
    actions.extendRange(step);
    return true;
  }
  if (target === cell) return takeCellKey(event, place, actions);
  if (key === "Escape" && isTextField(target as Element)) {
    cell?.focus();
    return true;
  }
  if (isRowTitle(target) && key.length === 1 && key !== " ") {
    writeOn(place, actions.editTitle);
    return false;
  }
  if (step && step[0] === 0) {
    const beside = placeBeside(place, step);
    if (beside && !enterCell(beside, actions.editTitle)) focusCell(beside);
    return true;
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
