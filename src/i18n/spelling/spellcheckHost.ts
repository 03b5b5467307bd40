import { arabicWordsIn } from "./arabicWords.ts";

/** A word on the page; its range follows the text around it. */
export interface PlacedWord {
  word: string;
  range: Range;
}

export function rangeOver(text: Text, start: number, word: string): Range {
  const range = document.createRange();
  range.setStart(text, start);
  range.setEnd(text, start + word.length);
  return range;
}

/** Whether somebody can write in a text: mentions inside an editable text are none of it. */
export const isEditable = (text: Text): boolean => text.parentElement?.isContentEditable === true;

/** The editable element around a node, where spelling is checked in it. */
export function spellcheckHost(node: EventTarget | null): HTMLElement | null {
  const element = node instanceof Element ? node : node instanceof Node ? node.parentElement : null;
  const host = element?.closest('[contenteditable]:not([contenteditable="false"])');
  return host instanceof HTMLElement && host.isContentEditable && host.spellcheck ? host : null;
}

/** The Arabic word under a point of the viewport. */
export function arabicWordAt(x: number, y: number): PlacedWord | null {
  const place = document.caretPositionFromPoint?.(x, y);
  const text = place?.offsetNode;
  if (!place || !(text instanceof Text) || !isEditable(text) || !spellcheckHost(text)) return null;
  const found = arabicWordsIn(text.data).find(
    ({ word, start }) => start <= place.offset && place.offset <= start + word.length,
  );
  return found ? { word: found.word, range: rangeOver(text, found.start, found.word) } : null;
}
