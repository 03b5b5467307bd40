import { inlineColors } from "../colors.ts";
import type { BlockOf } from "../kinds/blockKind.ts";
import type { CodeBlock, TextBlock, TextBlockType } from "../records.ts";
import { stripColorMarks } from "../text/inlineMarks.ts";
import { escapeHtmlQuoted } from "./inlineHtml.ts";
import type { MarkdownRendering, WrittenKind } from "./writtenKind.ts";

const indented = (entries: readonly string[], by: number) => entries.map((entry) => " ".repeat(by) + entry);

/** A text with what stands before its first line and before each further one, and its children below. */
function markedLines(
  block: TextBlock,
  first: string,
  further: string,
  { inner }: MarkdownRendering,
): string[] {
  const lines = stripColorMarks(block.content).split("\n");
  const own = lines.map((line, index) => (index === 0 ? first : further) + line);
  return [...own, ...indented(inner(block.children), 4)];
}

function heading(level: number): WrittenKind<BlockOf<"heading1">> {
  return {
    markdown: (block, rendering) => markedLines(block, `${"#".repeat(level)} `, "", rendering),
    html: (block, { words }) => `<h${level}>${words(block.content)}</h${level}>`,
  };
}

/** The word after an opening fence. */
export function fenceLanguageTag(language: CodeBlock["language"]): string {
  return !language || language === "Plain text" ? "" : language.toLowerCase().replace(/\s/g, "");
}

export const writtenTexts: { readonly [Type in TextBlockType]: WrittenKind<BlockOf<Type, TextBlock>> } = {
  paragraph: {
    markdown: (block) => stripColorMarks(block.content).split("\n"),
    html: (block, { words }) => `<p>${words(block.content) || "<br>"}</p>`,
  },
  heading1: heading(1),
  heading2: heading(2),
  heading3: heading(3),
  quote: {
    markdown: (block, rendering) => markedLines(block, "> ", "> ", rendering),
    html: (block, { words }) => `<blockquote><p>${words(block.content)}</p></blockquote>`,
  },
  bulleted: {
    markdown: (block, rendering) => markedLines(block, "- ", "", rendering),
    html: (block, { words, inner }) => `<li>${words(block.content)}${inner(block.children)}</li>`,
    htmlList: "ul",
  },
  numbered: {
    markdown: (block, rendering) => markedLines(block, `${rendering.number}. `, "", rendering),
    html: (block, { words, inner }) => `<li>${words(block.content)}${inner(block.children)}</li>`,
    htmlList: "ol",
  },
  todo: {
    markdown: (block, rendering) => markedLines(block, block.checked ? "- [x] " : "- [ ] ", "", rendering),
    html: (block, { words, inner }) => {
      const box = `<input type="checkbox" disabled${block.checked ? " checked" : ""}> `;
      return `<li>${box}${words(block.content)}${inner(block.children)}</li>`;
    },
    htmlList: "ul",
  },
  toggle: {
    markdown: (block, { inner }) => [
      `- ${stripColorMarks(block.content)}`,
      ...indented(inner(block.children), 2),
    ],
    html: (block, { words, inner }) =>
      `<details><summary>${words(block.content)}</summary>${inner(block.children)}</details>`,
  },
  callout: {
    markdown: (block, rendering) => markedLines(block, `> ${block.calloutIcon || "💡"} `, "> ", rendering),
    html: (block, { addressOf, words, inner }) => {
      const icon = escapeHtmlQuoted(block.calloutIcon || "💡");
      const content = words(block.content);
      const held = inner(block.children);
      if (!addressOf) return `<blockquote><p>${icon} ${content}</p>${held}</blockquote>`;
      const box = `<div><p>${content}</p>${held}</div>`;
      const color = inlineColors.find((name) => name === block.backgroundColor);
      return `<blockquote class="callout${color ? ` ${color}` : ""}"><span class="callout-icon">${icon}</span>${box}</blockquote>`;
    },
  },
  code: {
    markdown: (block) => [`\`\`\`${fenceLanguageTag(block.language)}`, ...block.content.split("\n"), "```"],
    html: (block) => `<pre><code>${escapeHtmlQuoted(block.content)}</code></pre>`,
  },
};
