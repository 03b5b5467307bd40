import { type InlineNode, parseInlineMarks } from "../../../model/text/inlineMarks.ts";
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

function readSpans(text: string): HiddenSpan[] {
  const spans: HiddenSpan[] = [];
  let at = 0;
  const hide = (length: number, side: HiddenSpan["side"], isLink: boolean) => {
    spans.push({ start: at, end: at + length, side, isLink });
    at += length;
  };
  const walk = (nodes: readonly InlineNode[]) => {
    for (const node of nodes) {
      if (node.kind === "text") {
        at += node.text.length;
        continue;
      }
      const isLink = node.kind === "link";
      hide(isLink ? node.open.length : node.marker.length, "open", isLink);
      walk(node.children);
      hide(isLink ? node.close.length : node.marker.length, "close", isLink);
    }
  };
  for (const run of splitMentionChips(text)) {
    if (run.chip) at += run.text.length;
    else walk(parseInlineMarks(text, at, at + run.text.length));
  }
  return spans;
}

/** The text asked about last: one keystroke asks several times about the same one. */
let known: { text: string; spans: HiddenSpan[] } = { text: "", spans: [] };

/** The hidden stretches of a text, in order. */
export function hiddenSpans(text: string): readonly HiddenSpan[] {
  if (known.text !== text) known = { text, spans: readSpans(text) };
  return known.spans;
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

/**
 * The offset at which a caret types that the browser reports at a place where several offsets meet.
 * Typing goes on in the marks of the character in front, and at the start of a text in those of the
 * first one; it never lengthens a link.
 */
export function typingOffset(text: string, offset: number): number {
  const spans = hiddenSpans(text);
  let from = offset;
  for (const span of spans.toReversed()) if (span.start < from && from <= span.end) from = span.start;
  let to = from;
  let place = from;
  for (const span of spans) {
    if (span.start !== to || span.end === span.start) continue;
    to = span.end;
    const isPassed = span.isLink
      ? span.side === "close"
      : from === 0 && span.side === "open" && place === span.start;
    if (isPassed) place = span.end;
  }
  return place;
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
