import { type ColorName, inlineColors } from "../colors.ts";

export type ColorMark = `text-${ColorName}` | `bg-${ColorName}`;
export type MarkId =
  "bold" | "italic" | "underline" | "strike" | "highlight" | "code" | "equation" | ColorMark;

/** The tree of a text: plain runs, links and marked stretches. Offsets count in the stored text. */
export type InlineNode =
  | { kind: "text"; text: string; start: number }
  | {
      kind: "link";
      href: string;
      open: string;
      close: string;
      start: number;
      end: number;
      children: InlineNode[];
    }
  | { kind: "mark"; mark: MarkId; marker: string; start: number; end: number; children: InlineNode[] };

const colorMarks: readonly ColorMark[] = inlineColors.flatMap((color): ColorMark[] => [
  `text-${color}`,
  `bg-${color}`,
]);
const wordMarks = ["bold", "italic", "underline", "strike", "highlight", "code", "equation"] as const;

/** The order in which marks open when a text is written. */
export const markOrder: readonly MarkId[] = [...colorMarks, ...wordMarks];

/** The one marker that each mark is written with. */
export const markers: Record<MarkId, string> = {
  ...(Object.fromEntries(
    inlineColors.flatMap((color) => [
      [`text-${color}`, `{${color}}`],
      [`bg-${color}`, `{${color}-bg}`],
    ]),
  ) as Record<ColorMark, string>),
  bold: "**",
  italic: "_",
  underline: "++",
  strike: "~~",
  highlight: "==",
  code: "`",
  equation: "$$",
};

/** The element that shows a mark. */
export function markTag(mark: MarkId): "strong" | "em" | "u" | "s" | "mark" | "code" | "span" {
  const tags = {
    bold: "strong",
    italic: "em",
    underline: "u",
    strike: "s",
    highlight: "mark",
    code: "code",
  } as const;
  return mark in tags ? tags[mark as keyof typeof tags] : "span";
}

/** Content of these is kept word for word. */
export const isRawMark = (mark: MarkId): boolean => mark === "code" || mark === "equation";

const openingMarkers: readonly (readonly [marker: string, mark: MarkId])[] = [
  ...colorMarks.map((mark) => [markers[mark], mark] as const),
  ["$$", "equation"],
  ["`", "code"],
  ["**", "bold"],
  ["++", "underline"],
  ["==", "highlight"],
  ["~~", "strike"],
  ["~", "strike"],
  ["*", "italic"],
  ["_", "italic"],
];
const markersByFirst = new Map<string, (readonly [string, MarkId])[]>();
for (const entry of openingMarkers) {
  const first = entry[0].charAt(0);
  markersByFirst.set(first, [...(markersByFirst.get(first) ?? []), entry]);
}

const markerCharPattern = /[$`*+=~_[{]/;
const linkPattern = /\[([^[\]\n]+)\]\(((?:https?:\/\/|mailto:|tel:)[^\s()]*(?:\([^\s()]*\)[^\s()]*)*)\)/y;
const wordChar = /[\p{L}\p{N}]/u;
const space = /\s/;

/** The character that ends at an offset, whole when it takes two code units. */
function charBefore(text: string, offset: number): string {
  return Array.from(text.slice(Math.max(0, offset - 2), offset)).at(-1) ?? "";
}
function charAfter(text: string, offset: number, to: number): string {
  return offset < to ? String.fromCodePoint(text.codePointAt(offset) ?? 0) : "";
}

export function isWordChar(char: string): boolean {
  return wordChar.test(char);
}

/** Where the marker that opened before `from` closes, or -1. */
function findClosing(text: string, marker: string, mark: MarkId, from: number, to: number): number {
  for (let at = text.indexOf(marker, from + 1); at !== -1; at = text.indexOf(marker, at + 1)) {
    const end = at + marker.length;
    if (end > to) return -1;
    if (isRawMark(mark)) return at;
    if (space.test(text.charAt(at - 1))) continue;
    const next = charAfter(text, end, to);
    if (next === marker.charAt(0) && !marker.startsWith("{")) continue;
    if (marker === "_" && isWordChar(next)) continue;
    return at;
  }
  return -1;
}

/** `unclosed` remembers markers that close nowhere up to `to`, or a long text would be searched for each. */
function openMark(text: string, at: number, to: number, unclosed: Set<string>) {
  for (const [marker, mark] of markersByFirst.get(text.charAt(at)) ?? []) {
    const content = at + marker.length;
    if (!text.startsWith(marker, at) || content >= to) continue;
    const next = text.charAt(content);
    if (space.test(next) || (marker.length === 1 && next === marker)) continue;
    if (marker === "_" && isWordChar(charBefore(text, at))) continue;
    const closing = unclosed.has(marker) ? -1 : findClosing(text, marker, mark, content, to);
    if (closing !== -1) return { marker, mark, content, closing };
    unclosed.add(marker);
  }
  return undefined;
}

function matchLink(text: string, at: number, to: number) {
  if (text.charAt(at) !== "[") return undefined;
  linkPattern.lastIndex = at;
  const match = linkPattern.exec(text);
  if (!match || at + match[0].length > to) return undefined;
  const [whole, label = "", href = ""] = match;
  return { label, href, end: at + whole.length };
}

/** More marks than there are lie in each other only in texts that mean harm. */
const deepestMark = 40;

/** Reads a stretch of a text as a tree of marks and links. */
export function parseInlineMarks(text: string, from = 0, to = text.length, depth = 0): InlineNode[] {
  if (from >= to) return [];
  if (depth > deepestMark || !markerCharPattern.test(text))
    return [{ kind: "text", text: text.slice(from, to), start: from }];

  const nodes: InlineNode[] = [];
  const unclosed = new Set<string>();
  let plainFrom = from;
  let at = from;
  const endPlain = () => {
    if (at > plainFrom) nodes.push({ kind: "text", text: text.slice(plainFrom, at), start: plainFrom });
  };
  while (at < to) {
    const link = matchLink(text, at, to);
    if (link) {
      endPlain();
      const labelEnd = at + 1 + link.label.length;
      nodes.push({
        kind: "link",
        href: link.href,
        open: "[",
        close: text.slice(labelEnd, link.end),
        start: at,
        end: link.end,
        children: parseInlineMarks(text, at + 1, labelEnd, depth + 1),
      });
      at = plainFrom = link.end;
      continue;
    }
    const opened = openMark(text, at, to, unclosed);
    if (!opened) {
      at++;
      continue;
    }
    endPlain();
    const { marker, mark, content, closing } = opened;
    const end = closing + marker.length;
    nodes.push({
      kind: "mark",
      mark,
      marker,
      start: at,
      end,
      children: isRawMark(mark)
        ? [{ kind: "text", text: text.slice(content, closing), start: content }]
        : parseInlineMarks(text, content, closing, depth + 1),
    });
    at = plainFrom = end;
  }
  endPlain();
  return nodes;
}

/** The readable text of parsed nodes. */
export function inlineNodesText(nodes: readonly InlineNode[]): string {
  return nodes.map((node) => (node.kind === "text" ? node.text : inlineNodesText(node.children))).join("");
}

/** The text without markers and link targets. */
export function plainInlineText(text: string): string {
  return markerCharPattern.test(text) ? inlineNodesText(parseInlineMarks(text)) : text;
}

export function hasInlineMarks(text: string): boolean {
  return markerCharPattern.test(text) && parseInlineMarks(text).some((node) => node.kind !== "text");
}

const colorMarkerPattern = new RegExp(`\\{(?:${inlineColors.join("|")})(?:-bg)?\\}`, "g");

/** The text without any colour marker, wherever one stands. */
export function stripColorMarks(text: string): string {
  return text.replace(colorMarkerPattern, "");
}

/** A link target with white space and parentheses escaped, so that it fits between parentheses. */
export function escapeLinkTarget(address: string): string {
  return address.replace(/[\s()]/g, (char) =>
    Array.from(
      new TextEncoder().encode(char),
      (byte) => `%${byte.toString(16).toUpperCase().padStart(2, "0")}`,
    ).join(""),
  );
}
