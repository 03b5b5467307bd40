import {
  type InlineNode,
  isRawMark,
  isWordChar,
  type MarkId,
  markers,
  markOrder,
  parseInlineMarks,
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
  /** The formatted stretch that the character was read from. */
  source?: FormattedStretch;
}

export interface LinkSyntax {
  open: string;
  close: string;
}

/**
 * Marks and links that adjoin each other, as they stand in a text. A mark can be written in several
 * ways, and what nobody changes is written as it was.
 */
interface FormattedStretch {
  text: string;
  chars: MarkedChar[];
  /** Where each character stands in `text`. */
  offsets: number[];
}

export const noMarks: ReadonlySet<MarkId> = new Set();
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
  const walk = (node: InlineNode, marks: ReadonlySet<MarkId>, link?: LinkSyntax) => {
    if (node.kind === "text") {
      add(node.text, node.start, { marks, ...(link && { link }) });
    } else if (node.kind === "mark") {
      const inner = new Set(marks).add(node.mark);
      for (const child of node.children) walk(child, inner, link);
    } else {
      const syntax = { open: node.open, close: node.close };
      add(node.open, node.start, { marks, part: "link", link: syntax });
      for (const child of node.children) walk(child, marks, syntax);
      add(node.close, node.end - node.close.length, { marks, part: "link", link: syntax });
    }
  };

  let start = 0;
  for (const run of splitMentionChips(text)) {
    const end = start + run.text.length;
    let source: FormattedStretch | undefined;
    if (run.chip) add(run.text, start, { marks: noMarks, part: "chip" });
    else {
      for (const node of parseInlineMarks(text, start, end)) {
        const first = chars.length;
        walk(node, noMarks);
        if (node.kind === "text") {
          source = undefined;
          continue;
        }
        source ??= { text: "", chars: [], offsets: [] };
        for (let at = node.start; at < node.end; at++) {
          if (isVisible[at]) source.offsets.push(source.text.length + at - node.start);
        }
        source.text += text.slice(node.start, node.end);
        for (const char of chars.slice(first)) {
          char.source = source;
          source.chars.push(char);
        }
      }
    }
    start = end;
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

/** The formatted stretch that begins at an index, when it can stand there as it was read. */
function unchangedStretch(
  chars: readonly MarkedChar[],
  settled: readonly ReadonlySet<MarkId>[],
  index: number,
): FormattedStretch | undefined {
  const source = chars[index]?.source;
  if (!source?.chars.every((char, place) => chars[index + place] === char)) return undefined;
  const end = index + source.chars.length;
  const meets = (outer: number, inner: number, edge: string) => {
    const isWord = edge === "_" && isWordChar(wholeCharAt(chars, outer));
    return isWord || [...(settled[outer] ?? noMarks)].some((mark) => settled[inner]?.has(mark));
  };
  const isJoined =
    meets(index - 1, index, source.text.charAt(0)) ||
    meets(end, end - 1, source.text.charAt(source.text.length - 1));
  return isJoined ? undefined : source;
}

/** The character at an index, with its other half when it takes two. */
function wholeCharAt(chars: readonly MarkedChar[], index: number): string {
  const ch = chars[index]?.ch ?? "";
  if (/[\uD800-\uDBFF]/.test(ch)) return ch + (chars[index + 1]?.ch ?? "");
  return /[\uDC00-\uDFFF]/.test(ch) ? (chars[index - 1]?.ch ?? "") + ch : ch;
}

export interface WrittenMarks {
  text: string;
  /** Offset at which each character begins, after the markers that open there. */
  before: number[];
  /** Offset just after the character in front, before the markers that close there. */
  after: number[];
}

/** Whether a written text shows these characters with these marks; white space has none that anybody sees. */
function readsAs(
  text: string,
  chars: readonly MarkedChar[],
  settled: readonly ReadonlySet<MarkId>[],
): boolean {
  const read = flattenInlineMarks(text).chars;
  if (read.length !== chars.length) return false;
  return read.every(({ ch, marks, part }, index) => {
    const wanted = settled[index] ?? noMarks;
    if (ch !== chars[index]?.ch) return false;
    return (
      part || space.test(ch) || (marks.size === wanted.size && [...marks].every((mark) => wanted.has(mark)))
    );
  });
}

/** Takes the marks from white space between words that are not marked alike. */
function partWords(
  chars: readonly MarkedChar[],
  settled: readonly ReadonlySet<MarkId>[],
): ReadonlySet<MarkId>[] {
  const isBlank = (index: number) => space.test(chars[index]?.ch ?? "");
  const names = settled.map((marks) => [...marks].sort().join());
  return settled.map((marks, index) => {
    if (!isBlank(index)) return marks;
    let [previous, next] = [index, index];
    while (isBlank(previous)) previous--;
    while (isBlank(next)) next++;
    return names[previous] === names[next] ? marks : noMarks;
  });
}

/**
 * Writes characters with their marks as one text; formatted stretches that did not change stay as they were.
 * Markers that meet inside a word can be misread: then each stretch gets markers of its own, if that helps.
 */
export function serializeInlineMarks(chars: readonly MarkedChar[]): WrittenMarks {
  const settled = settleMarks(chars);
  const written = writeMarks(chars, settled, false);
  if (readsAs(written.text, chars, settled)) return written;
  const apart = writeMarks(chars, partWords(chars, settled), true);
  return readsAs(apart.text, chars, settled) ? apart : written;
}

function writeMarks(
  chars: readonly MarkedChar[],
  settled: readonly ReadonlySet<MarkId>[],
  isApart: boolean,
): WrittenMarks {
  const pieces: string[] = [];
  let length = 0;
  const write = (piece: string) => {
    length += piece.length;
    return pieces.push(piece) - 1;
  };
  const stack: { mark: MarkId; piece: number }[] = [];
  const italics: [open: number, close: number][] = [];
  const before: number[] = [];
  const after = [0];

  const close = () => {
    const top = stack.pop();
    if (!top) return;
    const piece = write(markers[top.mark]);
    if (top.mark === "italic") italics.push([top.piece, piece]);
  };

  for (let index = 0; index <= chars.length; index++) {
    const marks = settled[index] ?? noMarks;
    const unchanged = unchangedStretch(chars, settled, index);
    const firstEnded = stack.findIndex((open) => !marks.has(open.mark));
    const endsAll = unchanged || (isApart && (firstEnded !== -1 || marks.size > stack.length));
    while (stack.length > (endsAll ? 0 : firstEnded === -1 ? stack.length : firstEnded)) close();
    if (unchanged) {
      for (const offset of unchanged.offsets) {
        before.push(length + offset);
        after.push(length + offset + 1);
      }
      write(unchanged.text);
      index += unchanged.chars.length - 1;
      continue;
    }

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
    if (!char) break;
    write(char.ch);
    after.push(length);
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
