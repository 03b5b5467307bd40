import { type InlineNode, type MarkId, parseInlineMarks } from "../../../model/text/inlineMarks.ts";
import { hasMentionChips, splitMentionChips } from "../../../model/text/mentionChips.ts";

/*
 * A surface holds the whole stored text; markers and the targets of links are only hidden from view.
 * So several offsets can stand at one place on the screen. These functions tell which one is meant.
 */

/** A stretch of stored text that people never see: a marker, or the syntax of a link. */
interface HiddenSpan {
  start: number;
  end: number;
  side: "open" | "close";
  isLink: boolean;
}

/** The two hidden stretches that make a mark or a link. */
export interface HiddenPair {
  open: HiddenSpan;
  close: HiddenSpan;
  /** Absent for a link. */
  mark?: MarkId;
}

function readPairs(text: string): HiddenPair[] {
  const pairs: HiddenPair[] = [];
  const walk = (nodes: readonly InlineNode[]) => {
    for (const node of nodes) {
      if (node.kind === "text") continue;
      const isLink = node.kind === "link";
      const [opening, closing] = isLink ? [node.open, node.close] : [node.marker, node.marker];
      const { start, end } = node;
      pairs.push({
        open: { start, end: start + opening.length, side: "open", isLink },
        close: { start: end - closing.length, end, side: "close", isLink },
        ...(!isLink && { mark: node.mark }),
      });
      walk(node.children);
    }
  };
  let at = 0;
  for (const run of splitMentionChips(text)) {
    if (!run.chip) walk(parseInlineMarks(text, at, at + run.text.length));
    at += run.text.length;
  }
  return pairs;
}

/** The text asked about last: one keystroke asks several times about the same one. */
let known: { text: string; pairs: HiddenPair[]; spans: HiddenSpan[] } = { text: "", pairs: [], spans: [] };

function read(text: string): typeof known {
  if (known.text !== text) {
    const pairs = readPairs(text);
    const spans = pairs.flatMap(({ open, close }) => [open, close]).sort((a, b) => a.start - b.start);
    known = { text, pairs, spans };
  }
  return known;
}

/** The hidden stretches of a text, in order. */
export const hiddenSpans = (text: string): readonly HiddenSpan[] => read(text).spans;
/** The same in pairs, those around others first. */
export const hiddenPairs = (text: string): readonly HiddenPair[] => read(text).pairs;

export const isSameSet = (a: ReadonlySet<MarkId>, b: ReadonlySet<MarkId>): boolean =>
  a.size === b.size && [...a].every((mark) => b.has(mark));

/** The marks of the character at an offset; null when nobody sees it. */
export function marksAt(text: string, offset: number): ReadonlySet<MarkId> | null {
  if (hiddenSpans(text).some(({ start, end }) => start <= offset && offset < end)) return null;
  const around = hiddenPairs(text).filter(({ open, close }) => open.end <= offset && offset < close.start);
  return new Set(around.flatMap(({ mark }) => mark ?? []));
}

/** Whether a text shows anything but its own characters: marks, links or mentions. */
export function hasStructure(text: string): boolean {
  return hiddenSpans(text).length > 0 || hasMentionChips(text);
}

/** The stored text as people see it, and the offset of each of its characters in the stored text. */
export function shownText(text: string): { shown: string; offsets: number[] } {
  let shown = "";
  const offsets: number[] = [];
  let at = 0;
  const show = (to: number) => {
    shown += text.slice(at, to);
    for (; at < to; at++) offsets.push(at);
  };
  for (const span of hiddenSpans(text)) {
    show(span.start);
    at = span.end;
  }
  show(text.length);
  offsets.push(text.length);
  return { shown, offsets };
}

/** All offsets that stand at one place on the screen, because only markers lie between them. */
function offsetsAtPlace(text: string, offset: number): number[] {
  const spans = hiddenSpans(text);
  let from = offset;
  for (const span of spans.toReversed()) if (span.start < from && from <= span.end) from = span.start;
  const offsets = [from];
  for (const span of spans)
    if (span.start === offsets.at(-1) && span.end > span.start) offsets.push(span.end);
  return offsets;
}

/**
 * The offset at which a caret types that the browser reports at a place where several offsets meet.
 * Typing goes on in the marks of the character in front, and at the start of a text in those of the
 * first one; it never lengthens a link.
 */
export function typingOffset(text: string, offset: number): number {
  const [from = offset, ...offsets] = offsetsAtPlace(text, offset);
  let place = from;
  for (const end of offsets) {
    const span = hiddenSpans(text).find((candidate) => candidate.end === end);
    const isPassed = span?.isLink
      ? span.side === "close"
      : from === 0 && span?.side === "open" && place === span.start;
    if (isPassed) place = end;
  }
  return place;
}

/** The marks that a character takes when it is typed at an offset. */
export function marksForTyping(text: string, offset: number): ReadonlySet<MarkId> {
  return marksAt(`${text.slice(0, offset)}.${text.slice(offset)}`, offset) ?? new Set();
}

/** The offset at the same place on the screen where typed characters take these marks, if there is one. */
export function offsetForMarks(text: string, offset: number, marks: ReadonlySet<MarkId>): number {
  const fits = (at: number) => isSameSet(marksForTyping(text, at), marks);
  return fits(offset) ? offset : (offsetsAtPlace(text, offset).find(fits) ?? offset);
}

/** Whether a mark ends at a place: it covers the character in front of it, but not the one behind. */
export function endsMark(text: string, offset: number, mark: MarkId): boolean {
  const { offsets } = shownText(text);
  const next = offsets.findIndex((at) => at >= offset);
  const carries = (at: number | undefined) => at !== undefined && (marksAt(text, at)?.has(mark) ?? false);
  return carries(offsets[next - 1]) && !carries(offsets[next]);
}

/** The offset itself, or the end of the marker that it would cut in two. */
export function offsetOutsideMarker(text: string, offset: number): number {
  const cut = hiddenSpans(text).find((span) => span.start < offset && offset < span.end);
  return cut ? cut.end : offset;
}

/** Whether nothing that people see stands in front of an offset. */
export function isAtTextStart(text: string, offset: number): boolean {
  let start = 0;
  for (const span of hiddenSpans(text)) if (span.start === start) start = span.end;
  return offset <= start;
}

/** Whether nothing that people see follows an offset. */
export function isAtTextEnd(text: string, offset: number): boolean {
  let end = text.length;
  for (const span of hiddenSpans(text).toReversed()) if (span.end === end) end = span.start;
  return offset >= end;
}
