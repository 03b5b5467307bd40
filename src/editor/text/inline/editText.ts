import { escapeLinkTarget, isRawMark, isWordChar, type MarkId } from "../../../model/text/inlineMarks.ts";
import {
  flattenInlineMarks,
  type MarkedChar,
  noMarks,
  serializeInlineMarks,
} from "../../../model/text/markedChars.ts";
import { joinMarkedText, type MarkedSelection, splitMarkedText } from "../../../model/text/markedText.ts";
import { splitMentionChips } from "../../../model/text/mentionChips.ts";
import { type ChangedText, changeInPlace, keepsPairs } from "./changeInPlace.ts";
import {
  type HiddenPair,
  hasStructure,
  hiddenPairs,
  hiddenSpans,
  isSameSet,
  marksAt,
  shownText,
  typingOffset,
} from "./hiddenSpans.ts";

/*
 * Typing and deleting in stored texts. What is typed is stored letter for letter, and nothing else
 * changes. Only where that would tear marks that stood there before are their markers written anew.
 */

/** How typing goes on at a caret. */
export interface TypingState {
  /**
   * Marks that the next characters take, whatever stands beside them. The text cannot always hold them
   * yet: no marker stands beside white space, so after "**bold** " it has forgotten that bold goes on.
   */
  marks?: ReadonlySet<MarkId>;
  /**
   * From here to the caret everything was typed just now. Markers in there are letters still: "_my_" is
   * no word in italics when it goes on as "_my_name".
   */
  typedFrom?: number;
}

export interface TextEdit extends TypingState {
  text: string;
  caret: number;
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

/**
 * The part of a stretch that goes with one word, seen from its end or, forward, from its start: a mention is a word of
 * its own, which browsers join with the one on its other side.
 */
export function oneWordOf(
  text: string,
  { start, end }: { start: number; end: number },
  isForward: boolean,
): { start: number; end: number } {
  let at = 0;
  const chips = splitMentionChips(text).flatMap((run) => {
    const place = { start: at, end: at + run.text.length };
    at = place.end;
    return run.chip && place.start < end && place.end > start ? [place] : [];
  });
  const chip = isForward ? chips[0] : chips.at(-1);
  if (!chip) return { start, end };
  if (isForward) return { start, end: text.slice(start, chip.start).trim() ? chip.start : chip.end };
  return { start: text.slice(chip.end, end).trim() ? chip.end : chip.start, end };
}

type Look = Pick<MarkedChar, "marks" | "link">;
const plainLook: Look = { marks: noMarks };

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

/** Whether what was typed looks as wished; a marker that it completes has no looks. */
function looksAs(wished: ReadonlySet<MarkId>, { text, caret }: ChangedText, piece: string): boolean {
  const letter = piece.search(/\S/);
  const marks = letter === -1 ? null : marksAt(text, caret - piece.length + letter);
  return marks === null || isSameSet(marks, wished);
}

const withMarks = (char: MarkedChar, marks: ReadonlySet<MarkId>): MarkedChar => ({
  ...char,
  marks: new Set([...char.marks, ...marks]),
});

/** Writes a text with a change in it, so that what stands around the change keeps its looks; null when no markers can say that. */
function writeAnew(
  text: string,
  [start, end]: readonly [number, number],
  piece: string,
  wished: ReadonlySet<MarkId> | undefined,
  leavesCode: boolean,
): TextEdit | null {
  const { chars, plainAt } = flattenInlineMarks(text);
  const offsets: number[] = [];
  for (let at = 0; at < text.length; at++) if (plainAt[at] !== plainAt[at + 1]) offsets.push(at);
  const [from, to] = [plainAt[start] ?? 0, plainAt[end] ?? chars.length];
  const isRemoved = (index: number) => index >= from && index < to && chars[index]?.part !== "link";
  const firstRemoved = chars.findIndex((_char, index) => isRemoved(index));
  const place = firstRemoved === -1 ? from : firstRemoved;

  const natural = firstRemoved === -1 ? lookAt(chars, offsets, place, start) : (chars[place] ?? plainLook);
  const marks = wished ?? (leavesCode ? withoutRaw(natural.marks) : natural.marks);
  const typed = Array.from({ length: piece.length }, (_unused, index) => ({
    ch: piece.charAt(index),
    marks,
    ...(!wished && natural.link && { link: natural.link }),
  }));
  const keep = (list: readonly MarkedChar[], first: number) =>
    list.filter((_char, index) => !isRemoved(first + index));
  const [before = [], inserted = [], after = []] = withoutEmptyLinks([
    keep(chars.slice(0, place), 0),
    typed,
    keep(chars.slice(place), place),
  ]);
  if (piece && wished) {
    // What was carried over white space covers that white space, too.
    for (let index = before.length - 1; index >= 0 && space.test(before[index]?.ch ?? ""); index--) {
      const char = before[index];
      if (char) before[index] = withMarks(char, wished);
    }
  }
  const written = serializeInlineMarks([...before, ...inserted, ...after]);
  const wanted = [...before, ...inserted, ...after].map((char) => char.ch).join("");
  if (piece && withoutMarkers(written.text) !== wanted) return null;

  const caret = written.after[before.length + inserted.length] ?? written.text.length;
  // White space at the edge of a mark belongs to none: the next character would forget what goes on.
  const last = inserted.at(-1) ?? before.at(-1);
  const goesOn = withoutRaw(last?.marks ?? noMarks);
  const isForgotten = space.test(last?.ch ?? "") && ![...goesOn].every((mark) => after[0]?.marks.has(mark));
  return { text: written.text, caret, ...(isForgotten && { marks: goesOn }) };
}

/** Whether marks that were switched on or off stay so after an edit. */
function keepsOn(marks: ReadonlySet<MarkId>, text: string, at: number, piece: string): boolean {
  if (space.test(piece.at(-1) ?? text.charAt(at))) return true;
  // Once something plain was typed, the text itself goes on like that.
  if (piece) return marks.size > 0;
  return isSameSet(marksAt(text, at) ?? noMarks, marks);
}

/**
 * The marks and links that an edit must not tear: those that stood there before somebody began to type at
 * `typedFrom`. Others came about by what was typed, and may vanish by it again.
 */
function lastingPairs(text: string, typedFrom: number, caret: number): readonly HiddenPair[] {
  if (typedFrom >= caret) return hiddenPairs(text);
  const moved = (offset: number) => (offset < typedFrom ? offset : offset + caret - typedFrom);
  const before = hiddenPairs(text.slice(0, typedFrom) + text.slice(caret));
  const isTyped = ({ start, end }: HiddenPair["open"]) => end > typedFrom && start < caret;
  return hiddenPairs(text).filter(
    ({ open, close }) =>
      !isTyped(open) &&
      !isTyped(close) &&
      before.some((pair) => moved(pair.open.start) === open.start && moved(pair.close.start) === close.start),
  );
}

/** Replaces what people see between two offsets of a stored text. */
export function editText(
  text: string,
  start: number,
  end: number,
  piece: string,
  { marks, typedFrom = text.length }: TypingState = {},
): TextEdit {
  if (!marks && !hasStructure(text)) {
    const changed = text.slice(0, start) + piece + text.slice(end);
    return { text: changed, caret: start + piece.length, typedFrom: Math.min(typedFrom, start) };
  }
  const [from, to] = aroundChips(text, start, end);
  const lasting = lastingPairs(text, typedFrom, from);
  // A space ends a piece of code or an equation; anything else typed at its end belongs to it.
  const leavesCode =
    !marks &&
    from === to &&
    space.test(piece.charAt(0)) &&
    lasting.some(({ mark, close }) => mark && isRawMark(mark) && close.start === from);

  /** Where no markers can keep a character out of the marked word that it touches, it joins that word. */
  const joinMark = (): TextEdit | null => {
    const inside = changeInPlace(text, typingOffset(text, from), typingOffset(text, from), piece);
    return from === to && isWordChar(piece) && keepsPairs(lasting, inside) ? inside : null;
  };
  const changed = changeInPlace(text, from, to, piece);
  const isSound = !leavesCode && keepsPairs(lasting, changed) && (!marks || looksAs(marks, changed, piece));
  const anew = isSound ? null : (writeAnew(text, [from, to], piece, marks, leavesCode) ?? joinMark());
  const { text: next, caret } = anew ?? changed;
  const isUnbroken = piece ? from === to : next.length === text.length - (to - from);
  return {
    text: next,
    caret,
    marks: marks && keepsOn(marks, text, from, piece) ? marks : anew?.marks,
    typedFrom: !anew && isUnbroken ? Math.min(typedFrom, from) : caret,
  };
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
