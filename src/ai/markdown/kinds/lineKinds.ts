import type { BlockOf } from "../../../model/kinds/blockKind.ts";
import type { Block, CodeBlock, TextBlockType, TodoBlock } from "../../../model/records.ts";
import { newToolId } from "../newToolId.ts";
import { type MarkdownKind, type MarkdownRule, partsOf } from "./markdownKind.ts";

/** Texts that begin with a marker or with none. */
type LineType = Exclude<TextBlockType, "callout" | "toggle" | "code" | "todo">;

export const newText = (type: TextBlockType, content: string) =>
  ({ id: newToolId("block"), type, content }) as Block;

export const textLines = (block: Block & { content: string }, prefix = "") =>
  partsOf(block, (prefix + block.content).split("\n"), block.content.split("\n"));

const line = <Type extends LineType>(
  type: Type,
  prefix: string,
  pattern: RegExp,
): MarkdownKind<BlockOf<Type>> => ({
  print: (block) => textLines(block as Block & { content: string }, prefix),
  read: (text) => {
    const content = pattern.exec(text)?.[1];
    return content === undefined ? null : [newText(type, content)];
  },
});

const readTodo: MarkdownRule = (text) => {
  const [, mark, content = ""] = /^[-*]\s+\[([ xX])\]\s+(.*)$/s.exec(text) ?? [];
  if (mark === undefined) return null;
  const block: TodoBlock = { id: newToolId("block"), type: "todo", content, checked: mark !== " " };
  return [block];
};

const readCode: MarkdownRule = (text, reader) => {
  const [, fence, language = ""] = /^(`{3,})([^`]*)$/.exec(text) ?? [];
  if (!fence) return null;
  const lines: string[] = [];
  let indent = 0;
  for (let next = reader.takeRaw(); next !== undefined; next = reader.takeRaw()) {
    if (next.trim() === fence) {
      indent = next.indexOf(fence);
      break;
    }
    lines.push(next);
  }
  // Code inside another block is printed as deep as that.
  const content = lines.map((one) => one.slice(Math.min(indent, one.search(/\S|$/)))).join("\n");
  const block: CodeBlock = { id: newToolId("block"), type: "code", content };
  return [language.trim() ? { ...block, language: language.trim() } : block];
};

/** Code that holds fences itself stands between longer ones. */
function fenceAround(content: string): string {
  const longest = Math.max(2, ...(content.match(/`{3,}/g) ?? []).map(({ length }) => length));
  return "`".repeat(longest + 1);
}

/** To-dos are read before the bullets that they look like. */
export const lineKinds = {
  code: {
    print: (block) => {
      const fence = fenceAround(block.content);
      return [`${fence}${block.language ?? ""}`, ...textLines(block), fence];
    },
    read: readCode,
  } satisfies MarkdownKind<CodeBlock>,
  heading1: line("heading1", "# ", /^#\s+(.*)$/s),
  heading2: line("heading2", "## ", /^##\s+(.*)$/s),
  heading3: line("heading3", "### ", /^###\s+(.*)$/s),
  todo: {
    print: (block) => textLines(block, `- [${block.checked ? "x" : " "}] `),
    read: readTodo,
  } satisfies MarkdownKind<TodoBlock>,
  bulleted: line("bulleted", "- ", /^[-*+]\s+(.*)$/s),
  // Every item is printed as the first, whatever its place in the list.
  numbered: line("numbered", "1. ", /^\d+[.)]\s+(.*)$/s),
  quote: line("quote", "> ", /^>\s?(.*)$/s),
  paragraph: line("paragraph", "", /^(.*)$/s),
};
