import type { PrintedLine } from "../../markdown/kinds/markdownKind.ts";
import { isSameText } from "../../markdown/markdownReader.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet } from "../toolRecords.ts";
import type { Place } from "./findBlockByLine.ts";

/** Some lines of a text or of code, or rows of a table. */
export interface LineSpan {
  from: number;
  to: number;
}

export const indentOf = (line: string): number => line.search(/\S|$/);

/** The lines that came in a call; none for a blank text. */
export const linesOf = (text: string): string[] =>
  text.trim()
    ? text
        .replace(/\r\n?/g, "\n")
        .replace(/^(?:[^\S\n]*\n)+|\s+$/g, "")
        .split("\n")
    : [];

/**
 * Models like to send the lines around the one they name once more. Where these stand on the page already, what is
 * left takes the place of the named lines.
 */
export function withoutNeighbours(
  printed: readonly PrintedLine[],
  { from, to }: Place,
  sent: readonly string[],
): readonly string[] {
  const extra = sent.length - (to - from);
  const areThere = (start: number, lines: readonly string[]) =>
    lines.every((line, at) => isSameText([printed[start + at]?.text ?? "\n"], [line]));
  const fitting: (readonly string[])[] = [];
  for (let before = 0; before <= Math.min(extra, from); before++) {
    const end = before + to - from;
    if (areThere(from - before, sent.slice(0, before)) && areThere(to, sent.slice(end)))
      fitting.push(sent.slice(before, end));
  }
  return fitting.find((lines) => areThere(from, lines)) ?? fitting[0] ?? sent;
}

/** Whether each line that came says one of the old ones anew, or the same: none moved up, down or further in. */
export function isLineByLine(old: readonly PrintedLine[], sent: readonly string[]): boolean {
  const texts = old.map(({ text }) => text.trim());
  const depths = old.map(({ text }, at) => indentOf(text) - indentOf(sent[at] ?? ""));
  const isOwn = (line: string, at: number) => line.trim() === texts[at] || !texts.includes(line.trim());
  // Many leave out the blanks before the first line, or before all.
  const isAsDeep = [0, depths[0]].some((shift) => depths.slice(1).every((depth) => depth === shift));
  return sent.length === old.length && sent.every(isOwn) && isAsDeep;
}

/** Only the first line was named, and what came lacks others that stand below it. */
export const leavesOut = (name: string): BuildError =>
  new BuildError(
    `${quoteSnippet(name)} begins a block with more lines, which you didn't send. Name all of its lines in find to replace it whole, or change the lines one by one.`,
  );
