import { type ColorMark, type MarkId, plainInlineText } from "./inlineMarks.ts";
import { flattenInlineMarks, type MarkedChar, noMarks, serializeInlineMarks } from "./markedChars.ts";
import { splitMentionChips } from "./mentionChips.ts";

const space = /^\s$/;

export interface MarkedSelection {
  text: string;
  start: number;
  end: number;
}

/** The characters of a selection given by offsets in the stored text. */
function selectedRange(plainAt: readonly number[], start: number, end: number): [from: number, to: number] {
  const at = (offset: number) => plainAt[Math.min(Math.max(offset, 0), plainAt.length - 1)] ?? 0;
  return [at(start), at(end)];
}

function withSelection(chars: readonly MarkedChar[], from: number, to: number): MarkedSelection {
  const written = serializeInlineMarks(chars);
  return {
    text: written.text,
    start: written.before[from] ?? 0,
    end: written.after[to] ?? written.text.length,
  };
}

const changeMarks = (char: MarkedChar, change: (marks: Set<MarkId>) => void): MarkedChar => {
  if (char.part === "chip") return char;
  const marks = new Set(char.marks);
  change(marks);
  return { ...char, marks };
};

const familyOf = (mark: MarkId) => /^(?:text|bg)-/.exec(mark)?.[0];

/** Whether every character that a person would mark carries the mark. */
function allCarry(chars: readonly MarkedChar[], mark: MarkId): boolean {
  return chars.every((char) => char.marks.has(mark));
}

/**
 * Turns a mark on over a selection, or off when all of it carries the mark. A caret stands for the
 * word around it. Null when there is nothing to mark, or when the marks could not be written so that
 * they read back: the person's characters come first.
 */
export function toggleInlineMark(
  text: string,
  start: number,
  end: number,
  mark: MarkId,
): MarkedSelection | null {
  const { chars, plainAt } = flattenInlineMarks(text);
  let [from, to] = selectedRange(plainAt, start, end);
  if (from === to) {
    const isInWord = (char: MarkedChar | undefined) =>
      char !== undefined && !char.part && !space.test(char.ch);
    while (isInWord(chars[from - 1])) from--;
    while (isInWord(chars[to])) to++;
  }
  const markable = chars.slice(from, to).filter((char) => !char.part && !space.test(char.ch));
  if (markable.length === 0) return null;

  const isOn = allCarry(markable, mark);
  const family = familyOf(mark);
  const changed = chars.map((char, index) => {
    if (index < from || index >= to) return char;
    return changeMarks(char, (marks) => {
      for (const other of marks)
        if (other === mark || (family && other.startsWith(family))) marks.delete(other);
      if (!isOn) marks.add(mark);
    });
  });
  const result = withSelection(changed, from, to);
  return readsAs(result.text, text) ? result : null;
}

/** Whether two stored texts show the same characters. */
function readsAs(text: string, other: string): boolean {
  const visible = (stored: string) =>
    splitMentionChips(stored)
      .map((run) => (run.chip ? run.text : plainInlineText(run.text)))
      .join("");
  return visible(text) === visible(other);
}

/** Takes every text colour, or every background, from a selection. */
export function clearColorFamily(
  text: string,
  start: number,
  end: number,
  family: "text" | "bg",
): MarkedSelection {
  return clearMarks(text, start, end, false, (mark) => mark.startsWith(`${family}-`) && isColorMark(mark));
}

const isColorMark = (mark: MarkId): mark is ColorMark => familyOf(mark) !== undefined;

/** Takes every mark from a selection, or from the whole text when there is only a caret. Links stay. */
export function clearInlineMarks(text: string, start: number, end: number): MarkedSelection {
  return clearMarks(text, start, end, true, () => true);
}

function clearMarks(
  text: string,
  start: number,
  end: number,
  caretMeansAll: boolean,
  isCleared: (mark: MarkId) => boolean,
): MarkedSelection {
  const { chars, plainAt } = flattenInlineMarks(text);
  const [from, to] = selectedRange(plainAt, start, end);
  const isAll = caretMeansAll && from === to;
  const changed = chars.map((char, index) => {
    if (!isAll && (index < from || index >= to)) return char;
    return changeMarks(char, (marks) => {
      for (const mark of marks) if (isCleared(mark)) marks.delete(mark);
    });
  });
  return withSelection(changed, from, to);
}

/** A place to cut: never inside a mention, nor inside the target of a link. */
function cutPlace(chars: readonly MarkedChar[], index: number): number {
  let place = index;
  const isInside = (part: MarkedChar["part"]) =>
    chars[place]?.part === part &&
    chars[place - 1]?.part === part &&
    chars[place]?.link === chars[place - 1]?.link;
  while (place < chars.length && isInside("chip") && !chars[place]?.ch.startsWith("@")) place++;
  while (place < chars.length && isInside("link")) place++;
  return place;
}

const syntaxChars = (syntax: string, like: MarkedChar): MarkedChar[] =>
  Array.from({ length: syntax.length }, (_unused, index) => ({
    ...like,
    ch: syntax.charAt(index),
    part: "link",
  }));

/**
 * The texts before and after a selection, each with its marks. A cut inside a link's label leaves the
 * link on both sides.
 */
export function splitMarkedText(text: string, start: number, end = start): [before: string, after: string] {
  const { chars, plainAt } = flattenInlineMarks(text);
  const [from, to] = selectedRange(plainAt, start, end).map((index) => cutPlace(chars, index)) as [
    number,
    number,
  ];
  return [
    serializeInlineMarks(wholeLinks(chars.slice(0, from))).text,
    serializeInlineMarks(wholeLinks(chars.slice(to))).text,
  ];
}

/** Completes a link that a cut left without its beginning or end, and drops one without a label. */
function wholeLinks(chars: readonly MarkedChar[]): MarkedChar[] {
  const result: MarkedChar[] = [];
  for (let from = 0; from < chars.length; ) {
    const first = chars[from];
    const link = first?.link;
    if (!first || !link) {
      if (first) result.push(first);
      from++;
      continue;
    }
    let to = from;
    while (chars[to]?.link === link) to++;
    const label = chars.slice(from, to).filter((char) => !char.part);
    const like = chars.slice(from, to).find((char) => char.part === "link") ?? { ...first, marks: noMarks };
    if (label.length > 0)
      result.push(...syntaxChars(link.open, like), ...label, ...syntaxChars(link.close, like));
    from = to;
  }
  return result;
}

/** Joins two texts so that marks which run across the seam become one; the caret stands at the seam. */
export function joinMarkedText(first: string, second: string): { text: string; caret: number } {
  const before = flattenInlineMarks(first).chars;
  const written = serializeInlineMarks([...before, ...flattenInlineMarks(second).chars]);
  return { text: written.text, caret: written.after[before.length] ?? written.text.length };
}
