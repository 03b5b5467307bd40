import { findBlockElement, marks } from "../../../seams/blockMarks.ts";
import type { BlockList } from "../../blockList.ts";
import { placeAtPoint, setCaretOffset } from "../../text/caret.ts";

/** Texts, and the titles of rows, which take the caret like a line of text. */
const stops = `${marks.editable}, [data-row-id] .row-title-button`;

/** The caret after a move, and how far across it would stand if every line were long enough. */
let lastMove: { text: Element; caretX: number; wishedX: number } | null = null;

function caretX(text: HTMLElement): number {
  const selection = document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const [box] = range && text.contains(range.startContainer) ? range.getClientRects() : [];
  if (box) return box.left;
  const { left, right } = text.getBoundingClientRect();
  return getComputedStyle(text).direction === "rtl" ? right : left;
}

function wishedX(text: HTMLElement): number {
  const x = caretX(text);
  return lastMove?.text === text && Math.abs(lastMove.caretX - x) < 1 ? lastMove.wishedX : x;
}

/** Puts the caret into the line of a text that comes first in a direction, below or above where it was. */
function enter(text: HTMLElement, direction: -1 | 1, x: number): void {
  text.focus();
  if (text instanceof HTMLTextAreaElement) {
    const at = direction === 1 ? 0 : text.value.length;
    text.setSelectionRange(at, at);
    return;
  }
  if (!text.matches(marks.editable)) return;
  const range = document.createRange();
  range.selectNodeContents(text);
  const lines = [...range.getClientRects()].filter((box) => box.height > 0);
  const line = lines.at(direction === 1 ? 0 : -1);
  const { left, right } = text.getBoundingClientRect();
  const inside = Math.min(Math.max(x, left + 1), right - 1);
  const place = line && placeAtPoint(inside, line.top + line.height / 2);
  if (place && text.contains(place[0])) document.getSelection()?.collapse(...place);
  else setCaretOffset(text, direction === 1 ? "start" : "end");
  lastMove = { text, caretX: caretX(text), wishedX: x };
}

/**
 * Moves the caret to the next text in the order of reading, into and out of nested blocks and columns;
 * false at the end of the page.
 */
export function moveFocus(list: BlockList, blockId: string, direction: -1 | 1): boolean {
  const from =
    list.element && findBlockElement(list.element, blockId)?.querySelector<HTMLElement>(marks.editable);
  const page = from?.closest(marks.page);
  if (!from || !page) return false;
  const texts = [...page.querySelectorAll<HTMLElement>(stops)];
  let at = texts.indexOf(from) + direction;
  // Folded blocks have no place on the screen.
  while (texts[at] && !texts[at]?.checkVisibility()) at += direction;
  const next = texts[at];
  if (!next) return false;
  enter(next, direction, wishedX(from));
  return true;
}
