import { escapeHtmlQuoted } from "../export/inlineHtml.ts";
import { newId } from "../ids.ts";
import type { Block, CodeBlock, TextBlock, TextBlockType } from "../records.ts";
import { contentPlainText } from "../text/contentText.ts";
import { stripColorMarks } from "../text/inlineMarks.ts";
import {
  type BlockKind,
  type BlockOf,
  keepCopy,
  type MarkdownRendering,
  mapChildMedia,
} from "./blockKind.ts";
import { optional, text } from "./shapes.ts";

type TextKind<Kind extends TextBlock = TextBlock> = BlockKind<Kind>;

/** What all kinds with one text have in common. */
const common = {
  holdsText: true,
  isVerbatim: false,
  staysOutOf: [],
  lists: null,
  renew: keepCopy,
  mapMedia: mapChildMedia,
  searchParts: (block: TextBlock) => [{ texts: [contentPlainText(block.content)], blocks: block.children }],
} as const;

const alone = {
  ...common,
  nests: false,
  structure: () => undefined,
  lines: (block: TextBlock) => [contentPlainText(block.content)],
  htmlList: null,
} as const;

const nesting = {
  ...common,
  nests: true,
  structure: (block: TextBlock, keyOf: (blocks: readonly Block[]) => string) =>
    block.children?.length ? keyOf(block.children) : undefined,
  lines: (block: TextBlock, inner: (blocks: readonly Block[]) => string[]) => [
    contentPlainText(block.content),
    ...inner(block.children ?? []),
  ],
} as const;

const written = () => ({ content: text });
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

const paragraph: TextKind<BlockOf<"paragraph">> = {
  ...alone,
  make: () => ({ id: newId("block"), type: "paragraph", content: "" }),
  shape: written,
  markdown: (block) => stripColorMarks(block.content).split("\n"),
  html: (block, { words }) => `<p>${words(block.content) || "<br>"}</p>`,
};

function heading(type: "heading1" | "heading2" | "heading3"): TextKind<BlockOf<"heading1">> {
  const level = Number(type.at(-1));
  return {
    ...alone,
    make: () => ({ id: newId("block"), type, content: "" }),
    shape: written,
    markdown: (block, rendering) => markedLines(block, `${"#".repeat(level)} `, "", rendering),
    html: (block, { words }) => `<h${level}>${words(block.content)}</h${level}>`,
  };
}

/** The word after an opening fence. */
export function fenceLanguageTag(language: CodeBlock["language"]): string {
  return !language || language === "Plain text" ? "" : language.toLowerCase().replace(/\s/g, "");
}

export const textKinds: { [Type in TextBlockType]: TextKind<BlockOf<Type, TextBlock>> } = {
  paragraph,
  heading1: heading("heading1"),
  heading2: heading("heading2"),
  heading3: heading("heading3"),
  quote: {
    ...alone,
    make: () => ({ id: newId("block"), type: "quote", content: "" }),
    shape: written,
    markdown: (block, rendering) => markedLines(block, "> ", "> ", rendering),
    html: (block, { words }) => `<blockquote><p>${words(block.content)}</p></blockquote>`,
  },
  bulleted: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "bulleted", content: "" }),
    shape: written,
    markdown: (block, rendering) => markedLines(block, "- ", "", rendering),
    html: (block, { words, inner }) => `<li>${words(block.content)}${inner(block.children)}</li>`,
    htmlList: "ul",
  },
  numbered: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "numbered", content: "" }),
    shape: written,
    markdown: (block, rendering) => markedLines(block, `${rendering.number}. `, "", rendering),
    html: (block, { words, inner }) => `<li>${words(block.content)}${inner(block.children)}</li>`,
    htmlList: "ol",
  },
  todo: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "todo", content: "", checked: false }),
    shape: written,
    markdown: (block, rendering) => markedLines(block, block.checked ? "- [x] " : "- [ ] ", "", rendering),
    html: (block, { words, inner }) => {
      const box = `<input type="checkbox" disabled${block.checked ? " checked" : ""}> `;
      return `<li>${box}${words(block.content)}${inner(block.children)}</li>`;
    },
    htmlList: "ul",
  },
  toggle: {
    ...nesting,
    make: () => ({
      id: newId("block"),
      type: "toggle",
      content: "",
      open: true,
      children: [paragraph.make()],
    }),
    shape: written,
    structure: (block, keyOf) => keyOf(block.children ?? []),
    renew: (copy) => ({ ...copy, children: copy.children ?? [] }),
    markdown: (block, { inner }) => [
      `- ${stripColorMarks(block.content)}`,
      ...indented(inner(block.children), 2),
    ],
    html: (block, { words, inner }) =>
      `<details><summary>${words(block.content)}</summary>${inner(block.children)}</details>`,
    htmlList: null,
  },
  callout: {
    ...alone,
    make: () => ({ id: newId("block"), type: "callout", content: "", calloutIcon: "💡" }),
    shape: () => ({ ...written(), calloutIcon: optional(text) }),
    markdown: (block, rendering) => markedLines(block, `> ${block.calloutIcon || "💡"} `, "> ", rendering),
    html: (block, { addressOf, words, inner }) => {
      const icon = escapeHtmlQuoted(block.calloutIcon || "💡");
      const content = words(block.content);
      if (!addressOf) return `<blockquote><p>${icon} ${content}</p></blockquote>`;
      const box = `<div><p>${content}</p>${inner(block.children)}</div>`;
      return `<blockquote class="callout"><span class="callout-icon">${icon}</span>${box}</blockquote>`;
    },
  },
  code: {
    ...alone,
    isVerbatim: true,
    make: () => ({ id: newId("block"), type: "code", content: "", language: "Plain text" }),
    shape: () => ({ ...written(), language: optional(text) }),
    markdown: (block) => [`\`\`\`${fenceLanguageTag(block.language)}`, ...block.content.split("\n"), "```"],
    html: (block) => `<pre><code>${escapeHtmlQuoted(block.content)}</code></pre>`,
  },
};

/** A new text block with the defaults of its kind. */
export function createBlock(type: TextBlockType = "paragraph", content = ""): TextBlock {
  return { ...textKinds[type].make(), content };
}
