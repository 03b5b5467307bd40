import { isPastedText, type PastedBlock } from "./pastedBlocks.ts";
import { parseTextBlocks } from "./plainText.ts";
import { parseRichHtml } from "./richHtml.ts";
import { parseSimpleHtmlBlocks } from "./simpleHtml.ts";

/** How far ahead a line of the plain text looks for its counterpart in the HTML. */
const matchWindow = 5;

const pasteMatchKey = (block: PastedBlock): string =>
  isPastedText(block) ? block.content.trim().replace(/\s+/g, " ") : `__${block.type}__`;

/** Text lines with the kinds that the HTML knows for them. */
function withKindsOfHtml(lines: readonly PastedBlock[], html: readonly PastedBlock[]): PastedBlock[] {
  let cursor = 0;
  return lines.map((line) => {
    const key = pasteMatchKey(line);
    const at = html.slice(cursor, cursor + matchWindow).findIndex((block) => pasteMatchKey(block) === key);
    if (at === -1) return line;
    const match = html[cursor + at];
    cursor += at + 1;
    if (!match || line.type !== "paragraph") return line;
    return isPastedText(match) ? { ...match, content: line.content } : match;
  });
}

/** The blocks that a clipboard's plain text and HTML stand for; possibly none. */
export function parsePastedBlocks(text: string, html: string): PastedBlock[] {
  const rich = parseRichHtml(html);
  if (rich) return rich;
  const lines = parseTextBlocks(text);
  const simple = parseSimpleHtmlBlocks(html);
  if (lines.length === 0) return simple;
  return simple.length === 0 ? lines : withKindsOfHtml(lines, simple);
}

/** A single line put behind other text is taken as it stands: "- 5" after "x =" is no list. */
export function parsePasteAfterText(text: string, html: string): PastedBlock[] {
  const isOneLine = text !== "" && !/[\r\n]/.test(text);
  if (isOneLine) return parseRichHtml(html) ?? [{ type: "paragraph", content: text }];
  return parsePastedBlocks(text, html);
}
