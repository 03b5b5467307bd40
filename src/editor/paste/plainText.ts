import type { PastedBlock } from "./pastedBlocks.ts";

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

/** Reads plain or Markdown-like text line by line. Indentation does not nest. */
export function parseTextBlocks(text: string): PastedBlock[] {
  if (!text) return [];
  const lines = text.replace(/\r\n?/g, "\n").split("\n");
  const blocks: PastedBlock[] = [];
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? "";
    const fence = codeFencePattern.exec(line);
    if (fence) {
      let end = at + 1;
      while (end < lines.length && !codeFencePattern.test(lines[end] ?? "")) end++;
      const content = lines.slice(at + 1, end).join("\n");
      blocks.push({ type: "code", content, language: codeLanguageName(fence[1] ?? "") });
      at = end;
      continue;
    }
    const underline = line.trim() ? lines[at + 1]?.trim() : undefined;
    const level = underline && /^=+$/.test(underline) ? 1 : underline && /^-{3,}$/.test(underline) ? 2 : 0;
    if (level) {
      blocks.push({ type: level === 1 ? "heading1" : "heading2", content: line });
      at++;
    } else blocks.push(parseTextLine(line));
  }
  return blocks;
}
