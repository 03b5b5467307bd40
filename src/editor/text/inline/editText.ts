import { type DiffRegion, diffRegion } from "../../../model/merge/diffRegion.ts";
import { escapeLinkTarget, isRawMark, type MarkId } from "../../../model/text/inlineMarks.ts";
import {
  flattenInlineMarks,
  type MarkedChar,
  serializeInlineMarks,
} from "../../../model/text/markedChars.ts";
import { joinMarkedText, type MarkedSelection, splitMarkedText } from "../../../model/text/markedText.ts";
import { splitMentionChips } from "../../../model/text/mentionChips.ts";
import { hasStructure, hiddenSpans, shownText } from "./hiddenSpans.ts";

/*
 * Typing and deleting in texts with marks. The stored text keeps every marker; an edit touches only
 * the characters that people see, and the markers around them stay in pairs or vanish together.
 */

export interface TextEdit {
  text: string;
  caret: number;
  /**
   * Marks that the next typed characters take, although the text cannot hold them yet: no marker
   * stands beside white space, so after "**bold** " the text has forgotten that bold goes on.
   */
  carried?: ReadonlySet<MarkId>;
}

const space = /^\s$/;

/** The characters of a text as the grammar counts them: all but the markers of marks. */
function withoutMarkers(text: string): string {
  let rest = "";
  let at = 0;
  for (const span of hiddenSpans(text)) {
    if (span.isLink) continue;
    rest += text.slice(at, span.start);
    at = span.end;
  }
  return rest + text.slice(at);
}

/** A range that takes mentions whole; a caret inside one moves behind it. */
export function aroundChips(text: string, start: number, end: number): [start: number, end: number] {
  if (!text.includes("@[")) return [start, end];
  let [from, to] = [start, end];
  let at = 0;
  for (const run of splitMentionChips(text)) {
    const runEnd = at + run.text.length;
    if (run.chip) {
      if (at < to && to < runEnd) to = runEnd;
      if (at < from && from < runEnd) from = start === end ? runEnd : at;
    }
    at = runEnd;
  }
  return [from, to];
}

type Look = Pick<MarkedChar, "marks" | "link">;
const plainLook: Look = { marks: new Set() };

/** What text typed at an offset looks like: like the neighbour on its side of the markers. */
function lookAt(
  chars: readonly MarkedChar[],
  offsets: readonly number[],
  index: number,
  offset: number,
): Look {
  const previous = chars[index - 1];
  const next = chars[index];
  const isBehindPrevious = previous !== undefined && (offsets[index - 1] ?? 0) + 1 === offset;
  const isBeforeNext = next !== undefined && offsets[index] === offset;
  const marks = isBehindPrevious
    ? previous.marks
    : isBeforeNext
      ? next.marks
      : new Set([...(previous?.marks ?? [])].filter((mark) => next?.marks.has(mark)));
  const isInLabel = previous?.link !== undefined && previous.link === next?.link;
  return isInLabel ? { marks, link: previous.link } : { marks };
}

/** Drops the syntax of links that have lost their whole label. */
function withoutEmptyLinks(parts: readonly (readonly MarkedChar[])[]): MarkedChar[][] {
  const labelled = new Set(parts.flat().flatMap((char) => (char.link && !char.part ? [char.link] : [])));
  return parts.map((part) => part.filter((char) => !char.link || labelled.has(char.link)));
}

const withoutRaw = (marks: ReadonlySet<MarkId>): Set<MarkId> =>
  new Set([...marks].filter((mark) => !isRawMark(mark)));

/** A space ends a piece of code or an equation; anything else typed at its end belongs to it. */
function leaveCode(look: Look, piece: string, next: MarkedChar | undefined): Look {
  const isAtEnd = [...look.marks].some((mark) => isRawMark(mark) && !next?.marks.has(mark));
  return isAtEnd && space.test(piece.charAt(0)) ? { ...look, marks: withoutRaw(look.marks) } : look;
}

const withMarks = (char: MarkedChar, marks: ReadonlySet<MarkId>): MarkedChar => ({
  ...char,
  marks: new Set([...char.marks, ...marks]),
});

/** Replaces what people see between two offsets of a stored text. */
export function editText(
  text: string,
  start: number,
  end: number,
  piece: string,
  carried?: ReadonlySet<MarkId>,
): TextEdit {
  if (!carried && !hasStructure(text)) {
    return { text: text.slice(0, start) + piece + text.slice(end), caret: start + piece.length };
  }
  const [rawStart, rawEnd] = aroundChips(text, start, end);
  const { chars, plainAt } = flattenInlineMarks(text);
  const offsets: number[] = [];
  for (let at = 0; at < text.length; at++) if (plainAt[at] !== plainAt[at + 1]) offsets.push(at);
  const [from, to] = [plainAt[rawStart] ?? 0, plainAt[rawEnd] ?? chars.length];
  const isRemoved = (index: number) => index >= from && index < to && chars[index]?.part !== "link";
  const firstRemoved = chars.findIndex((_char, index) => isRemoved(index));
  const isReplacing = firstRemoved !== -1;
  const place = isReplacing ? firstRemoved : from;

  const natural = isReplacing ? (chars[place] ?? plainLook) : lookAt(chars, offsets, place, rawStart);
  const wished: Look = carried ? { marks: carried } : natural;
  const look = isReplacing ? wished : leaveCode(wished, piece, chars[place]);

  const typed = Array.from({ length: piece.length }, (_unused, index) => ({
    ch: piece.charAt(index),
    marks: look.marks,
    ...(look.link && { link: look.link }),
  }));
  const keep = (list: readonly MarkedChar[], first: number) =>
    list.filter((_char, index) => !isRemoved(first + index));
  const [before = [], inserted = [], after = []] = withoutEmptyLinks([
    keep(chars.slice(0, place), 0),
    typed,
    keep(chars.slice(place), place),
  ]);
  const wanted = [...before, ...inserted, ...after].map((char) => char.ch).join("");

  // First the smallest change, which leaves every marker where and as it is.
  const at = isReplacing ? (offsets[place] ?? 0) : rawStart;
  const removedOffsets = new Set(offsets.filter((_offset, index) => isRemoved(index)));
  const rest = Array.from({ length: text.length - at }, (_unused, index) =>
    removedOffsets.has(at + index) ? "" : text.charAt(at + index),
  ).join("");
  const smallest = { text: text.slice(0, at) + piece + rest, caret: at + piece.length };
  if (look === natural && withoutMarkers(smallest.text) === wanted) return smallest;

  if (carried && carried.size > 0 && piece) {
    // What was carried over white space covers that white space, too.
    for (let index = before.length - 1; index >= 0 && space.test(before[index]?.ch ?? ""); index--) {
      const char = before[index];
      if (char) before[index] = withMarks(char, carried);
    }
  }
  const written = serializeInlineMarks([...before, ...inserted, ...after]);
  // The person wrote the marker that was missing: now it is one, and what they see changes.
  if (piece && withoutMarkers(written.text) !== wanted) return smallest;
  const caret = written.after[before.length + inserted.length] ?? written.text.length;
  const goOn = withoutRaw(look.marks);
  const goesOnAnyway = [...goOn].every((mark) => after[0]?.marks.has(mark));
  const isForgotten = space.test(piece.at(-1) ?? "") && !goesOnAnyway;
  return { text: written.text, caret, ...(isForgotten && { carried: goOn }) };
}

/**
 * Marks given at a caret reach the word around it or the whole text, but select nothing: what is typed
 * next must not replace that. Answers the result with the caret where it stood.
 */
export function keepCaret(
  text: string,
  start: number,
  end: number,
  result: MarkedSelection | null,
): MarkedSelection | null {
  if (!result || start !== end) return result;
  const place = flattenInlineMarks(text).plainAt[start] ?? -1;
  const now = flattenInlineMarks(result.text).plainAt.indexOf(place);
  const caret = Math.min(Math.max(now, result.start), result.end);
  return { text: result.text, start: caret, end: caret };
}

/** The state of a text when an input method began to compose in it. */
export interface CompositionStart {
  text: string;
  start: number;
  end: number;
  carried?: ReadonlySet<MarkId>;
}

/**
 * The edit that an input method made. The browser writes on whichever side of a hidden marker it
 * likes, so what is compared is the text as people see it; the words belong where the caret stood.
 */
export function composedEdit(begun: CompositionStart, shownNow: string): TextEdit {
  const { text, start, end, carried } = begun;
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
    ? editText(text, start, end, shownNow.slice(from, shownNow.length - tail), carried)
    : unannouncedEdit(text, shownNow);
}

/** What changed between two texts, when the caret stands right behind it now. */
function changeBefore(shown: string, shownNow: string, caret: number): DiffRegion | null {
  const end = shown.length - (shownNow.length - caret);
  if (end < 0 || !shown.endsWith(shownNow.slice(caret))) return null;
  const { start } = diffRegion(shown.slice(0, end), shownNow.slice(0, caret));
  return { start, end, text: shownNow.slice(start, caret) };
}

/** The edit that made people see another text, told by the difference and by where the caret is now. */
export function unannouncedEdit(text: string, shownNow: string, caret = -1): TextEdit {
  const { shown, offsets } = shownText(text);
  const change = (caret >= 0 && changeBefore(shown, shownNow, caret)) || diffRegion(shown, shownNow);
  const first = offsets[change.start] ?? text.length;
  const last = change.end > change.start ? (offsets[change.end - 1] ?? first) + 1 : first;
  return editText(text, first, last, change.text);
}

/** A stretch of a text by itself, with its marks; links and mentions at its edges stay whole. */
export function markedSlice(text: string, start: number, end: number): string {
  const { offsets } = shownText(text);
  const first = offsets.findIndex((offset) => offset >= start);
  const head = editText(text, end, text.length, "").text;
  return editText(head, 0, shownText(head).offsets[first] ?? head.length, "").text;
}

/**
 * Makes a selection a link. One that cannot be a label, because it is blank or holds a line break or
 * brackets, gives way to the address itself.
 */
export function linkText(text: string, start: number, end: number, address: string): TextEdit {
  const [from, to] = aroundChips(text, start, end);
  const { chars, plainAt } = flattenInlineMarks(text);
  const label = chars
    .slice(plainAt[from], plainAt[to])
    .filter((char) => char.part !== "link")
    .map(({ ch, marks }) => ({ ch, marks }));
  const shown = label.map((char) => char.ch).join("");
  if (!shown.trim() || /[\n[\]]/.test(shown)) return editText(text, start, end, address);

  const link = `[${serializeInlineMarks(label).text}](${escapeLinkTarget(address)})`;
  if (!hasStructure(text)) {
    return { text: text.slice(0, start) + link + text.slice(end), caret: start + link.length };
  }
  const [before, after] = splitMarkedText(text, from, to);
  return joinMarkedText(joinMarkedText(before, link).text, after);
}
