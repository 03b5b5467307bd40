import {
  type ColorMark,
  type InlineNode,
  isRawMark,
  isWordChar,
  type MarkId,
  markers,
  markOrder,
  parseInlineMarks,
  plainInlineText,
} from "./inlineMarks.ts";
import { splitMentionChips } from "./mentionChips.ts";

/**
 * One visible character with the marks that cover it. The brackets and the target of a link are
 * characters too, so that links survive edits; so are those of a mention, which never carry marks.
 */
export interface MarkedChar {
  ch: string;
  marks: ReadonlySet<MarkId>;
  /** A character of link syntax or of a mention: no text that a person would mark. */
  part?: "link" | "chip";
  /** The link that the character belongs to, label or syntax. */
  link?: LinkSyntax;
}

interface LinkSyntax {
  open: string;
  close: string;
}

const noMarks: ReadonlySet<MarkId> = new Set();
const space = /^\s$/;

export function flattenInlineMarks(text: string): { chars: MarkedChar[]; plainAt: number[] } {
  const chars: MarkedChar[] = [];
  const isVisible = new Uint8Array(text.length);

  const add = (piece: string, start: number, rest: Omit<MarkedChar, "ch">) => {
    for (let index = 0; index < piece.length; index++) {
      chars.push({ ch: piece.charAt(index), ...rest });
      isVisible[start + index] = 1;
    }
  };
  const walk = (nodes: readonly InlineNode[], marks: ReadonlySet<MarkId>, link?: LinkSyntax) => {
    for (const node of nodes) {
      if (node.kind === "text") {
        add(node.text, node.start, { marks, ...(link && { link }) });
      } else if (node.kind === "mark") {
        walk(node.children, new Set(marks).add(node.mark), link);
      } else {
        const syntax = { open: node.open, close: node.close };
        add(node.open, node.start, { marks, part: "link", link: syntax });
        walk(node.children, marks, syntax);
        add(node.close, node.end - node.close.length, { marks, part: "link", link: syntax });
      }
    }
  };

  let start = 0;
  for (const run of splitMentionChips(text)) {
    if (run.chip) add(run.text, start, { marks: noMarks, part: "chip" });
    else walk(parseInlineMarks(text, start, start + run.text.length), noMarks);
    start += run.text.length;
  }

  const plainAt = [0];
  for (let offset = 0; offset < text.length; offset++) {
    plainAt.push((plainAt[offset] ?? 0) + (isVisible[offset] ?? 0));
  }
  return { chars, plainAt };
}

/**
 * Where each mark can be written: none begins or ends on white space, and one that covers only a part
 * of a link's label stays inside the label.
 */
function settleMarks(chars: readonly MarkedChar[]): Set<MarkId>[] {
  const settled = chars.map((char) => new Set(char.part === "chip" ? noMarks : char.marks));
  const used = new Set(chars.flatMap((char) => [...char.marks]));

  const links = new Map<LinkSyntax, number[]>();
  chars.forEach((char, index) => {
    if (char.link) links.set(char.link, [...(links.get(char.link) ?? []), index]);
  });

  for (const mark of markOrder) {
    if (!used.has(mark)) continue;
    for (const indexes of links.values()) {
      const isWhole = indexes.every(
        (index) => settled[index]?.has(mark) || space.test(chars[index]?.ch ?? ""),
      );
      if (isWhole) continue;
      for (const index of indexes) if (chars[index]?.part === "link") settled[index]?.delete(mark);
    }
    for (let from = 0; from < chars.length; ) {
      if (!settled[from]?.has(mark)) {
        from++;
        continue;
      }
      let to = from;
      while (to < chars.length && settled[to]?.has(mark)) to++;
      const next = to;
      while (from < to && space.test(chars[from]?.ch ?? "")) settled[from++]?.delete(mark);
      while (to > from && space.test(chars[to - 1]?.ch ?? "")) settled[--to]?.delete(mark);
      from = next;
    }
  }
  return settled;
}

export interface WrittenMarks {
  text: string;
  /** Offset at which each character begins, after the markers that open there. */
  before: number[];
  /** Offset just after the character in front, before the markers that close there. */
  after: number[];
}

/** Writes characters with their marks as one text. */
export function serializeInlineMarks(chars: readonly MarkedChar[]): WrittenMarks {
  const settled = settleMarks(chars);
  const pieces: string[] = [];
  let length = 0;
  const write = (piece: string) => {
    length += piece.length;
    return pieces.push(piece) - 1;
  };
  const stack: { mark: MarkId; piece: number }[] = [];
  const italics: [open: number, close: number][] = [];
  const before: number[] = [];
  const after: number[] = [];

  const close = () => {
    const top = stack.pop();
    if (!top) return;
    const piece = write(markers[top.mark]);
    if (top.mark === "italic") italics.push([top.piece, piece]);
  };

  for (let index = 0; index <= chars.length; index++) {
    const marks = settled[index] ?? noMarks;
    after.push(length);
    const firstEnded = stack.findIndex((open) => !marks.has(open.mark));
    while (firstEnded !== -1 && stack.length > firstEnded) close();

    // A marker in front of white space would not be read as one: it waits for the next character.
    const canOpen = !space.test(chars[index]?.ch ?? "");
    const opening = new Set(
      canOpen ? markOrder.filter((mark) => marks.has(mark) && !stack.some((open) => open.mark === mark)) : [],
    );
    const top = stack.at(-1);
    if (opening.size > 0 && top && isRawMark(top.mark)) {
      opening.add(top.mark);
      close();
    }
    for (const mark of markOrder) if (opening.has(mark)) stack.push({ mark, piece: write(markers[mark]) });

    before.push(length);
    const char = chars[index];
    if (char) write(char.ch);
  }

  // An underscore inside a word is a plain character, so there italic is written with an asterisk.
  for (const [open, end] of italics) {
    const previous = pieces.slice(Math.max(0, open - 2), open).join("");
    const next = pieces.slice(end + 1, end + 3).join("");
    if (isWordChar(Array.from(previous).at(-1) ?? "") || isWordChar(Array.from(next)[0] ?? "")) {
      pieces[open] = "*";
      pieces[end] = "*";
    }
  }
  return { text: pieces.join(""), before, after };
}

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
