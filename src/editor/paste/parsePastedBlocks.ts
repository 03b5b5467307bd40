import { type ForeignHtml, readForeignHtml } from "./foreign/foreignHtml.ts";
import { InlineRun } from "./html/inlineRun.ts";
import { writeWords } from "./html/inlineText.ts";
import { layMarks } from "./html/markedLines.ts";
import { parseRichHtml } from "./html/richHtml.ts";
import { isPastedText, type PastedBlock } from "./pastedBlocks.ts";
import { parseTextAmongText, parseTextBlocks } from "./plainText.ts";

const squeeze = (text: string) => text.replace(/\s+/g, "");
const isFenced = (text: string) => /^\s{0,3}```/m.test(text);
const isOrdinary = (text: string) => parseTextBlocks(text).every((block) => block.type === "paragraph");

/** The lines of a clipboard whose HTML has no structure, with the marks and links that it shows. */
function markedText(text: string, { body, look }: ForeignHtml): string {
  const run = new InlineRun(body.childNodes, look);
  // In fenced code nothing is a mark.
  if (!run.text || isFenced(text)) return text;
  if (run.isPlain && squeeze(run.text) === squeeze(text)) return text;
  const marked = layMarks(text, run.words);
  if (marked !== null) return marked;
  // Where the two differ, the HTML is what was seen, unless the text has a structure of its own. That of
  // formulas is none: their signs fall on lines of their own.
  return isOrdinary(text) || body.querySelector("math") ? writeWords(run.words) : text;
}

/** The blocks that a clipboard's plain text and HTML stand for; possibly none. */
export function parsePastedBlocks(text: string, html: string): PastedBlock[] {
  const page = readForeignHtml(html);
  return (page && parseRichHtml(page)) ?? parseTextBlocks(page ? markedText(text, page) : text);
}

/** A blank at an end of what was copied stays between it and the text that it is put into. */
function keepOuterBlanks(blocks: readonly PastedBlock[], text: string): void {
  const [first] = blocks;
  const last = blocks.at(-1);
  if (first?.type === "paragraph" && /^[^\S\n]+\S/.test(text)) first.content = ` ${first.content}`;
  if (last?.type === "paragraph" && /\S[^\S\n]+$/.test(text)) last.content += " ";
}

/** Blocks that are no more than one line of text; null for any other. */
function onlyLine(blocks: readonly PastedBlock[]): string | null {
  const [only] = blocks;
  if (blocks.length !== 1 || !only || !isPastedText(only) || only.children) return null;
  if (only.content.includes("\n")) return null;
  return only.type === "code" && !only.content.includes("`") ? `\`${only.content.trim()}\`` : only.content;
}

/** The same among other text: there a word copied from a title is a word, and code stays in its sentence. */
export function parsePasteAmongText(text: string, html: string): PastedBlock[] {
  const page = readForeignHtml(html);
  const rich = page && parseRichHtml(page);
  if (!rich) return parseTextAmongText(page ? markedText(text, page) : text);
  keepOuterBlanks(rich, text);
  const line = onlyLine(rich);
  return line === null ? rich : [{ type: "paragraph", content: line }];
}
