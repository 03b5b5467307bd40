import { type DiffRegion, diffRegion } from "../../../model/merge/diffRegion.ts";
import { editText, type TextEdit, type TypingState } from "./editText.ts";
import { shownText } from "./hiddenSpans.ts";

/*
 * What a browser has written into a surface by itself, read back as an edit of the stored text.
 */

/** The state of a text when an input method began to compose in it. */
export interface CompositionStart {
  text: string;
  start: number;
  end: number;
  typing: TypingState;
}

/**
 * The edit that an input method made. The browser writes on whichever side of a hidden marker it
 * likes, so what is compared is the text as people see it; the words belong where the caret stood.
 */
export function composedEdit(begun: CompositionStart, shownNow: string): TextEdit {
  const { text, start, end, typing } = begun;
  const { shown, offsets } = shownText(text);
  const from = offsets.findIndex((offset) => offset >= start);
  const to = Math.max(
    from,
    offsets.findIndex((offset) => offset >= end),
  );
  const tail = shown.length - to;
  const isAtCaret =
    shownNow.length >= from + tail &&
    shownNow.startsWith(shown.slice(0, from)) &&
    shownNow.endsWith(shown.slice(to));
  return isAtCaret
    ? editText(text, start, end, shownNow.slice(from, shownNow.length - tail), typing)
    : unannouncedEdit(text, shownNow);
}

/** What changed between two texts, when the caret stands behind it now: of equal letters the last ones count. */
function changeBefore(shown: string, shownNow: string, caret: number): DiffRegion | null {
  const end = shown.length - (shownNow.length - caret);
  if (end < 0 || !shown.endsWith(shownNow.slice(caret))) return null;
  return diffRegion(shown.slice(0, end), shownNow.slice(0, caret));
}

/** The edit that made people see another text, told by the difference and by where the caret is now. */
export function unannouncedEdit(text: string, shownNow: string, caret = -1): TextEdit {
  const { shown, offsets } = shownText(text);
  const change = (caret >= 0 && changeBefore(shown, shownNow, caret)) || diffRegion(shown, shownNow);
  const first = offsets[change.start] ?? text.length;
  const last = change.end > change.start ? (offsets[change.end - 1] ?? first) + 1 : first;
  return editText(text, first, last, change.text);
}
