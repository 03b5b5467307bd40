import { type CaretWish, findBlockElement, marks } from "../contract.ts";

/*
 * Positions in an editable surface. The text of a surface equals the stored text character by
 * character, hidden markers and mentions included, so every place is an offset in the stored text.
 */

const chipSelector = ".inline-chip";

/** The length of the text from the beginning of an element to a place inside it. */
export function textOffsetTo(element: Element, node: Node, offset: number): number {
  const range = document.createRange();
  range.setStart(element, 0);
  range.setEnd(node, offset);
  return range.toString().length;
}

/** The place in the document that an offset names; never inside a mention, but right after it. */
export function domPositionAt(surface: Element, offset: number): [node: Node, offset: number] {
  let left = Math.max(offset, 0);
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    if (left > node.length) {
      left -= node.length;
      continue;
    }
    const chip = node.parentElement?.closest(chipSelector);
    if (!chip?.parentNode) return [node, left];
    const index = [...chip.parentNode.childNodes].indexOf(chip);
    return [chip.parentNode, left === 0 ? index : index + 1];
  }
  return [surface, surface.childNodes.length];
}

export interface SelectionOffsets {
  start: number;
  end: number;
  text: string;
}

/** The selection inside a surface; a caret at its end when the selection is elsewhere. */
export function getSelectionOffsets(surface: Element): SelectionOffsets {
  const text = surface.textContent ?? "";
  const selection = document.getSelection();
  const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : null;
  if (!range || !surface.contains(range.commonAncestorContainer)) {
    return { start: text.length, end: text.length, text };
  }
  const start = textOffsetTo(surface, range.startContainer, range.startOffset);
  return { start, end: start + range.toString().length, text };
}

export function setSelectionOffsets(surface: Element, start: number, end: number): void {
  const from = domPositionAt(surface, start);
  const to = start === end ? from : domPositionAt(surface, end);
  document.getSelection()?.setBaseAndExtent(...from, ...to);
}

export function setCaretOffset(surface: Element, at: "start" | "end" | number): void {
  const offset = at === "start" ? 0 : at === "end" ? Number.POSITIVE_INFINITY : at;
  setSelectionOffsets(surface, offset, offset);
}

/** The caret or the start of the selection in a surface or a code area. */
export function caretOffsetIn(editable: HTMLElement): number {
  return editable instanceof HTMLTextAreaElement
    ? editable.selectionStart
    : getSelectionOffsets(editable).start;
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

function placeCaret(editable: HTMLElement, at: CaretWish): void {
  editable.focus();
  const [start, end] = typeof at === "object" ? at : [at, at];
  if (editable instanceof HTMLTextAreaElement) {
    const inText = (place: number | "end") =>
      place === "end" ? editable.value.length : Math.min(place, editable.value.length);
    editable.setSelectionRange(inText(start), inText(end));
  } else if (start === "end" || end === "end") setCaretOffset(editable, "end");
  else setSelectionOffsets(editable, start, end);
}

let wished: { id: string; at: CaretWish; timer: ReturnType<typeof setTimeout> } | null = null;

/**
 * Moves the caret into a block as soon as the change that asks for it is drawn. A later wish replaces
 * an earlier one; a block that does not appear is let go.
 */
export function focusBlock(id: string, at: CaretWish = "end"): void {
  if (wished) clearTimeout(wished.timer);
  const timer = setTimeout(() => {
    settleFocus();
    wished = null;
  }, 0);
  wished = { id, at, timer };
}

/** Fulfils the wish now when its block is there; called when a list has been drawn. */
export function settleFocus(): void {
  if (!wished) return;
  const editable = findBlockElement(document, wished.id)?.querySelector<HTMLElement>(marks.editable);
  if (!editable) return;
  clearTimeout(wished.timer);
  const { at } = wished;
  wished = null;
  placeCaret(editable, at);
}
