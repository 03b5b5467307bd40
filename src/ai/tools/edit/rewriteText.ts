import type { Block, CodeBlock } from "../../../model/records.ts";
import type { PrintedLine } from "../../markdown/kinds/markdownKind.ts";
import { markdownKindOf } from "../../markdown/kinds/markdownKinds.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { indentOf, type LineSpan } from "./sentLines.ts";

/** A block that holds one text. */
export type Written = Block & { content: string };

/** What a line would be if it stood alone. */
const typeOf = (line: string) => parseBlockMarkdown(line)[0]?.type ?? "paragraph";

/** Whether a line is a text like the one before it, which may look like another kind, such as "2024. A year". */
export const staysText = (sent: string, was: string): boolean =>
  ["paragraph", typeOf(was)].includes(typeOf(sent));

/** Whether what was sent is a whole callout or toggle, and no line of one. */
const closesFrame = (head: Block, sent: readonly string[]) =>
  markdownKindOf(head).framesChildren === true && sent.some((line) => /^<\/\w+>$/.test(line.trim()));

/**
 * Lines in the place of some of a longer text. `rewriteFirst` reads the line that tells what kind the text is.
 * Undefined when something else came than lines of a text.
 */
export function rewriteText(
  block: Written,
  span: LineSpan,
  sent: readonly string[],
  rewriteFirst: (block: Written, line: string) => Written | undefined,
): Written | undefined {
  const content = block.content.split("\n");
  const old = content.slice(span.from, span.to);
  const lines = sent.filter((line) => line.trim());
  const [first] = lines;
  const tellsKind = span.from === 0 && first !== undefined;
  const head = tellsKind ? rewriteFirst({ ...block, content: old[0] ?? "" }, first) : block;
  const isFrame = tellsKind && head && closesFrame(head, lines);
  const areTexts = lines.every((line, at) => (tellsKind && at === 0) || staysText(line, old[at] ?? ""));
  if (!head || isFrame || !areTexts) return undefined;
  const texts = lines.map((line, at) => (tellsKind && at === 0 ? head.content : line.trim()));
  return { ...head, content: content.toSpliced(span.from, old.length, ...texts).join("\n") };
}

/**
 * Lines in the place of some of a code, with or without a fence around them; undefined when none is left. Those that
 * come without blanks before them go as deep as `near`, the printed line that was named.
 */
export function rewriteCode(
  block: CodeBlock,
  span: LineSpan,
  sent: readonly string[],
  near: PrintedLine,
): CodeBlock | undefined {
  const [read, ...others] = parseBlockMarkdown(sent.join("\n"));
  const isFenced = read?.type === "code" && others.length === 0;
  const lines = isFenced ? read.content.split("\n") : sent;
  const { text, words = "" } = near;
  const isFlush = indentOf(lines[0] ?? "") === 0;
  const shift = (line: string) =>
    isFlush
      ? line && words.slice(0, indentOf(words)) + line
      : line.slice(Math.min(isFenced ? 0 : text.length - words.length, indentOf(line)));
  const next = block.content.split("\n").toSpliced(span.from, span.to - span.from, ...lines.map(shift));
  return next.length > 0 ? { ...block, content: next.join("\n") } : undefined;
}
