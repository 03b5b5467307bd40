import { typingOffset } from "./inline/hiddenSpans.ts";

/*
 * Positions in an editable surface. The text of a surface equals the stored text character by
 * character, hidden markers and mentions included, so every place is an offset in the stored text.
 */

type Place = [node: Node, offset: number];

/** The length of the text from the beginning of an element to a place inside it. */
export function textOffsetTo(element: Element, node: Node, offset: number): number {
  const range = document.createRange();
  range.setStart(element, 0);
  range.setEnd(node, offset);
  return range.toString().length;
}

const isMarker = (node: Node) => node.parentElement?.className === "md-marker";

/**
 * The place in the document that an offset names. It is never inside a mention but right after it, and
 * never inside a hidden marker but where people see the text end or begin.
 */
function domPositionAt(surface: Element, offset: number): Place {
  let left = Math.max(offset, 0);
  let behind: Place | null = null;
  let isPassed = false;
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    const chip = node.parentElement?.closest(".inline-chip");
    const chipParent = chip?.parentNode;
    const index = chip && chipParent ? [...chipParent.childNodes].indexOf(chip) : 0;
    if (isPassed) {
      if (isMarker(node)) continue;
      return chipParent ? [chipParent, index] : [node, 0];
    }
    if (left > node.length) left -= node.length;
    else if (isMarker(node)) {
      if (behind) return behind;
      isPassed = true;
      continue;
    } else if (chipParent) return [chipParent, left === 0 ? index : index + 1];
    else return [node, left];
    if (!isMarker(node)) behind = chipParent ? [chipParent, index + 1] : [node, node.length];
  }
  return behind && isMarker(walker.currentNode) ? behind : [surface, endOfText(surface)];
}

/** The closing line break of a surface lies behind its text. */
function endOfText(surface: Element): number {
  return surface.childNodes.length - (surface.lastChild?.nodeName === "BR" ? 1 : 0);
}

interface SelectionOffsets {
  start: number;
  end: number;
  text: string;
}

/**
 * The selection that was set last, with the places that the browser reported for it. Beside a hidden
 * marker one place stands for several offsets: while it is reported, the one that was set counts.
 */
let placed: { surface: Element; start: number; end: number; places: readonly unknown[] } | null = null;

/** From now on the browser alone says where the selection is: a key or a press is about to move it. */
export function forgetPlacedSelection(): void {
  placed = null;
}

const reportedPlaces = (selection: Selection) => [
  selection.anchorNode,
  selection.anchorOffset,
  selection.focusNode,
  selection.focusOffset,
];

/** The offset behind what the browser has just typed: no side of a marker is to be guessed there. */
export function offsetBehindTyped(surface: Element): number {
  const selection = document.getSelection();
  const { focusNode, focusOffset = 0 } = selection ?? {};
  if (focusNode && surface.contains(focusNode)) return textOffsetTo(surface, focusNode, focusOffset);
  return (surface.textContent ?? "").length;
}

/** The selection inside a surface; a caret at its end when the selection is elsewhere. */
export function getSelectionOffsets(surface: Element): SelectionOffsets {
  const text = surface.textContent ?? "";
  const selection = document.getSelection();
  const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : null;
  if (!range || !surface.contains(range.commonAncestorContainer)) {
    return { start: text.length, end: text.length, text };
  }
  if (placed?.surface === surface && placed.end <= text.length) {
    const now = reportedPlaces(selection as Selection);
    if (placed.places.every((place, index) => place === now[index])) {
      return { start: placed.start, end: placed.end, text };
    }
  }
  const { startContainer, startOffset } = range;
  const isPlain = startContainer === surface.firstChild && startContainer instanceof Text;
  const start = isPlain ? startOffset : textOffsetTo(surface, startContainer, startOffset);
  if (!range.collapsed) return { start, end: start + range.toString().length, text };
  const caret = surface.childElementCount > 0 ? typingOffset(text, start) : start;
  return { start: caret, end: caret, text };
}

export function setSelectionOffsets(surface: Element, start: number, end: number, isBackward = false): void {
  const selection = document.getSelection();
  if (!selection) return;
  const from = domPositionAt(surface, start);
  const to = start === end ? from : domPositionAt(surface, end);
  if (isBackward) selection.setBaseAndExtent(...to, ...from);
  else selection.setBaseAndExtent(...from, ...to);
  placed = Number.isFinite(end) ? { surface, start, end, places: reportedPlaces(selection) } : null;
}

export function setCaretOffset(surface: Element, at: "start" | "end" | number): void {
  const offset = at === "start" ? 0 : at === "end" ? (surface.textContent ?? "").length : at;
  setSelectionOffsets(surface, offset, offset);
}

/** The selection in a text, be it a surface or a code area. */
export function selectionIn(editable: HTMLElement): { start: number; end: number } {
  if (!(editable instanceof HTMLTextAreaElement)) return getSelectionOffsets(editable);
  return { start: editable.selectionStart, end: editable.selectionEnd };
}

/** Whether the moving end of a selection stands in the first (-1) or last (1) line of a text. */
export function isInEdgeLine(editable: HTMLElement, step: -1 | 1): boolean {
  if (editable instanceof HTMLTextAreaElement) {
    const { value, selectionStart, selectionEnd, selectionDirection } = editable;
    const at = selectionDirection === "backward" ? selectionStart : selectionEnd;
    return !(step === 1 ? value.slice(at) : value.slice(0, at)).includes("\n");
  }
  const selection = document.getSelection();
  if (!selection?.focusNode || !editable.contains(selection.focusNode)) return false;
  const range = document.createRange();
  range.setStart(selection.focusNode, selection.focusOffset);
  const [caret] = range.getClientRects();
  const box = editable.getBoundingClientRect();
  // An empty text has one line and no box for its caret.
  if (!caret) return true;
  const slack = caret.height / 2;
  return step === 1 ? caret.bottom + slack > box.bottom : caret.top - slack < box.top;
}

/** The place in the document's text that is nearest to a point of the screen. */
export function placeAtPoint(x: number, y: number): Place | null {
  const place = document.caretPositionFromPoint?.(x, y);
  if (place) return [place.offsetNode, place.offset];
  // Older browsers know only this name.
  const range = document.caretRangeFromPoint?.(x, y);
  return range ? [range.startContainer, range.startOffset] : null;
}

/** Whether a point of the screen lies on written text, rather than beside it. */
export function isPointOnText(surface: Element, x: number, y: number): boolean {
  const slack = 2;
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (walker.nextNode()) {
    if (!walker.currentNode.nodeValue?.trim()) continue;
    range.selectNodeContents(walker.currentNode);
    for (const box of range.getClientRects()) {
      const isInside =
        x >= box.left - slack && x <= box.right + slack && y >= box.top - slack && y <= box.bottom + slack;
      if (isInside) return true;
    }
  }
  return false;
}
