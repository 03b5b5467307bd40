import type { PastedBlock, PastedText } from "./pastedBlocks.ts";

const languageWords: Record<string, string> = {
  js: "JavaScript",
  javascript: "JavaScript",
  ts: "TypeScript",
  typescript: "TypeScript",
  py: "Python",
  python: "Python",
  sql: "SQL",
  html: "HTML",
  css: "CSS",
  json: "JSON",
  sh: "Shell",
  bash: "Shell",
  shell: "Shell",
  zsh: "Shell",
  console: "Shell",
};

/** The language of a code block that a word names, after a fence or in the HTML of a page. */
export function codeLanguageName(word: string): string {
  const key = word.toLowerCase();
  return Object.hasOwn(languageWords, key) ? (languageWords[key] ?? "Plain text") : "Plain text";
}

const codeFencePattern = /^\s{0,3}```\s*([\w+-]*)\s*$/;
const dividerLinePattern = /^\s{0,3}(?:-{3,}|\*{3,}|_{3,})\s*$/;
const headingPattern = /^\s{0,3}(#{1,3})\s+(\S.*)$/s;
const todoPattern = /^\s{0,3}[-*+]\s+\[([ xX])\]\s*(.*)$/s;
const bulletPattern = /^\s{0,3}[-*+•]\s+(\S.*)$/s;
const numberPattern = /^\s{0,3}\d+[.)]\s+(\S.*)$/s;
const quotePattern = /^\s{0,3}>\s?(.*)$/s;

/** What a single line of Markdown-like text stands for. */
function parseTextLine(line: string): PastedBlock {
  if (dividerLinePattern.test(line)) return { type: "divider" };
  const heading = headingPattern.exec(line);
  if (heading) return { type: `heading${heading[1]?.length as 1 | 2 | 3}`, content: heading[2] ?? "" };
  const todo = todoPattern.exec(line);
  if (todo) return { type: "todo", content: todo[2] ?? "", checked: todo[1] !== " " };
  const bullet = bulletPattern.exec(line);
  if (bullet) return { type: "bulleted", content: bullet[1] ?? "" };
  const number = numberPattern.exec(line);
  if (number) return { type: "numbered", content: number[1] ?? "" };
  const quote = quotePattern.exec(line);
  if (quote) return { type: "quote", content: quote[1] ?? "" };
  return { type: "paragraph", content: line };
}

/** Text put among other text: a single line is taken as it stands, so "- 5" after "x =" is no list. */
export function parseTextAmongText(text: string): PastedBlock[] {
  const isOneLine = text !== "" && !/[\r\n]/.test(text);
  return isOneLine ? [{ type: "paragraph", content: text }] : parseTextBlocks(text);
}

/** A list item that the lines below it may belong to. */
interface OpenItem {
  indent: number;
  item: PastedText;
}

/** More items lie in each other only in texts that mean harm. */
const deepestItem = 40;

const indentOf = (line: string) => (/^\s*/.exec(line)?.[0] ?? "").replaceAll("\t", "    ").length;
const isItem = (block: PastedBlock): block is PastedText => /^(?:bulleted|numbered|todo)$/.test(block.type);

/** The open items that a line is indented under, the innermost last; none unless it is an item, too. */
function itemsAround(line: string, open: readonly OpenItem[]): OpenItem[] {
  const indent = indentOf(line);
  const around = open.filter((above) => indent >= above.indent + 2).slice(0, deepestItem);
  return around.length > 0 && isItem(parseTextLine(line.trimStart())) ? around : [];
}

/** Puts a line among the blocks, or into the item that it belongs to. Answers the items that are open then. */
function addLine(line: string, blocks: PastedBlock[], open: readonly OpenItem[]): OpenItem[] {
  const around = itemsAround(line, open);
  const parent = around.at(-1)?.item;
  const block = parseTextLine(parent ? line.trimStart() : line);
  if (parent) parent.children ??= [];
  (parent?.children ?? blocks).push(block);
  return isItem(block) ? [...around, { indent: indentOf(line), item: block }] : [];
}

/** Reads plain or Markdown-like text line by line. Indentation nests the items of lists, and nothing else. */
export function parseTextBlocks(text: string): PastedBlock[] {
  if (!text) return [];
  const lines = text.replace(/\r\n?/g, "\n").split("\n");
  const blocks: PastedBlock[] = [];
  let open: OpenItem[] = [];
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? "";
    const fence = codeFencePattern.exec(line);
    if (fence) {
      let end = at + 1;
      while (end < lines.length && !codeFencePattern.test(lines[end] ?? "")) end++;
      const content = lines.slice(at + 1, end).join("\n");
      blocks.push({ type: "code", content, language: codeLanguageName(fence[1] ?? "") });
      at = end;
      open = [];
      continue;
    }
    // A blank line within a list, as some programs write it, does not end the list.
    if (line.trim() === "" && itemsAround(lines[at + 1] ?? "", open).length > 0) continue;
    // The one before a divider keeps this from underlining what stands above.
    if (line.trim() === "" && at > 0 && lines[at + 1]?.trim() === "---") continue;
    const underline = line.trim() ? lines[at + 1]?.trim() : undefined;
    const level = underline && /^=+$/.test(underline) ? 1 : underline && /^-{3,}$/.test(underline) ? 2 : 0;
    if (level) {
      blocks.push({ type: level === 1 ? "heading1" : "heading2", content: line });
      at++;
      open = [];
    } else open = addLine(line, blocks, open);
  }
  return blocks;
}
