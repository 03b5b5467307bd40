import { escapeLinkTarget, markers, plainInlineText } from "../../../model/text/inlineMarks.ts";
import { normalizeLink } from "../../../model/text/links.ts";
import { type MarkedChar, noMarks, serializeInlineMarks } from "../../../model/text/markedChars.ts";
import { InlineRun, isPlain, textOf, type Words } from "./inlineRun.ts";
import { type Look, lookIn, plainLook } from "./looks.ts";

/** A link that its label does not show already, or whose label could not be written as one, is none. */
function isLinkWorthwhile(label: string, target: string): boolean {
  const shown = label.trim();
  if (!shown || /[[\]]/.test(shown)) return false;
  return !/[.:@]/.test(shown) || (shown !== target && normalizeLink(shown) !== target);
}

const toChars = (text: string, look: Omit<MarkedChar, "ch">) =>
  text.split("").map((ch): MarkedChar => ({ ch, ...look }));

/** The characters of words, with the syntax of links around their labels. */
function markedChars(words: readonly Words[]): MarkedChar[] {
  return byTurns(words, ({ look }) => look.link).flatMap((run) => {
    const link = run[0]?.look.link;
    const label = textOf(run);
    const chars = run.flatMap(({ text, look }) => toChars(text, { marks: look.marks }));
    if (!link || !isLinkWorthwhile(label, link.target)) return chars;
    const syntax = { open: "[", close: `](${escapeLinkTarget(link.target)})` };
    const around = { marks: link.marks, part: "link", link: syntax } as const;
    const first = label.length - label.trimStart().length;
    const end = label.trimEnd().length;
    return [
      ...chars.slice(0, first),
      ...toChars(syntax.open, around),
      ...chars.slice(first, end).map((char) => ({ ...char, link: syntax })),
      ...toChars(syntax.close, around),
      ...chars.slice(end),
    ];
  });
}

/** Cuts a list where something about its items changes. */
function byTurns<Item>(items: readonly Item[], about: (item: Item) => unknown): Item[][] {
  const turns: Item[][] = [];
  let last: unknown;
  for (const item of items) {
    const now = about(item);
    if (turns.length > 0 && now === last) turns.at(-1)?.push(item);
    else turns.push([item]);
    last = now;
  }
  return turns;
}

const marker = /[$`*+=~_[\]{}]/;

/** Most marked words stand by themselves and hold nothing that could be read as a marker. */
function writeSimply({ text, look: { marks, link } }: Words, before: string, after: string): string | null {
  const [mark, ...others] = marks;
  const isApart = !/[^\s.,;:!?()]/.test(before.slice(-1) + after.slice(0, 1));
  if (!isApart || others.length > 0 || (mark && link) || marker.test(text) || text !== text.trim())
    return null;
  if (mark) return markers[mark] + text + markers[mark];
  return link && isLinkWorthwhile(text, link.target) ? `[${text}](${escapeLinkTarget(link.target)})` : text;
}

/** Writes the words that are not plain; of the others only those beside them matter for the markers. */
function writeMarkers(line: readonly Words[], shown: string, withMarks: boolean): string {
  let at = 0;
  const parts = byTurns(line, isPlain).map((run) => {
    const text = textOf(run);
    const [start, end] = [at, at + text.length];
    at = end;
    if (run.every(isPlain)) return text;
    const [before, after] = [shown.slice(Math.max(start - 2, 0), start), shown.slice(end, end + 2)];
    const [only] = run;
    const simple = withMarks && run.length === 1 && only ? writeSimply(only, before, after) : null;
    if (simple !== null) return simple;
    const chars = markedChars(run);
    if (!withMarks) return chars.map(({ ch }) => ch).join("");
    const beside = { marks: noMarks };
    const written = serializeInlineMarks([
      ...toChars(before, beside),
      ...chars,
      ...toChars(after, beside),
    ]).text;
    return written.slice(before.length, written.length - after.length);
  });
  return parts.join("");
}

function writeLine(line: readonly Words[], withMarks: boolean): string {
  const shown = textOf(line);
  if (line.every(isPlain)) return shown;
  const written = writeMarkers(line, shown, withMarks);
  if (!withMarks || plainInlineText(written) === shown) return written;
  // Beside real markers, characters that were copied may read as markers, too: they come first.
  const unmarked = writeMarkers(line, shown, false);
  return plainInlineText(unmarked) === shown ? unmarked : written;
}

/** Words as texts are stored, with their links and marks; no mark goes on over the end of a line. */
export function writeWords(words: readonly Words[], withMarks = true): string {
  const lines: Words[][] = [[]];
  for (const { text, look } of words) {
    const [first = "", ...others] = text.split("\n");
    if (first) lines.at(-1)?.push({ text: first, look });
    for (const other of others) lines.push(other ? [{ text: other, look }] : []);
  }
  return lines.map((line) => writeLine(line, withMarks)).join("\n");
}

/** The text of some neighbouring nodes with its marks and links, as blocks store it. */
export function inlineTextOf(nodes: Iterable<Node>, around: Look): string {
  const run = new InlineRun(nodes, around);
  return run.isPlain ? run.text : writeWords(run.words);
}

export const elementInlineText = (element: Element, around: Look): string =>
  inlineTextOf(element.childNodes, lookIn(element, around));

/** The text of an element as a person reads it, without marks and links. */
export const elementPlainText = (element: Element): string =>
  new InlineRun(element.childNodes, plainLook).text;

/** The text of a cell, which shows links but no marks. */
export function cellText(cell: Element): string {
  const run = new InlineRun(cell.childNodes, plainLook);
  return run.isPlain ? run.text : writeWords(run.words, false);
}
