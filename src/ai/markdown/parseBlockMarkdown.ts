import type {
  Block,
  ButtonBlock,
  CalloutBlock,
  CodeBlock,
  ColumnsBlock,
  LayoutColumn,
  TableBlock,
  TextBlockType,
  TodoBlock,
  ToggleBlock,
} from "../../model/records.ts";
import { MarkdownReader } from "./markdownReader.ts";
import { isTableSeparator, splitTableRow } from "./markdownTable.ts";
import { calloutColors, defaultCalloutIcon, readTagAttribute, stripHeadingMarks } from "./markdownTags.ts";
import { newToolId } from "./newToolId.ts";

/** The blocks that begin with a line; null when the line is nothing of the kind. */
type Rule = (line: string, reader: MarkdownReader) => Block[] | null;

const textBlock = (type: TextBlockType, content: string) =>
  ({ id: newToolId("block"), type, content }) as Block;
const withChildren = (children: Block[]) => (children.length > 0 ? { children } : {});

const code: Rule = (line, reader) => {
  const fence = /^```(\w*)$/.exec(line);
  if (!fence) return null;
  const lines: string[] = [];
  for (let next = reader.takeRaw(); next !== undefined; next = reader.takeRaw()) {
    if (next.trim() === "```") break;
    lines.push(next);
  }
  const content = lines.join("\n");
  const block: CodeBlock = { id: newToolId("block"), type: "code", content };
  return [fence[1] ? { ...block, language: fence[1] } : block];
};

const callout: Rule = (line, reader) => {
  const [, attributes = "", text] = /^<callout(?:\s([^>]*))?>(.*)$/s.exec(line) ?? [];
  if (text === undefined) return null;
  const isClosed = text.endsWith("</callout>");
  if (!isClosed && !reader.mayNest) return null;
  const color = calloutColors.find((name) => name === readTagAttribute(attributes, "color"));
  const block: CalloutBlock = {
    id: newToolId("block"),
    type: "callout",
    content: stripHeadingMarks(text.replace(/<\/callout>$/, "")),
    calloutIcon: readTagAttribute(attributes, "icon") || defaultCalloutIcon,
    ...(color && { backgroundColor: color }),
  };
  if (isClosed) return [block];
  const body = reader.readBlocks("</callout>");
  const [first, ...rest] = body;
  if (block.content || first?.type !== "paragraph") return [{ ...block, ...withChildren(body) }];
  return [{ ...block, content: first.content, ...withChildren(rest) }];
};

const summaryLine = /^<summary>(.*)<\/summary>$/s;

const toggle: Rule = (line, reader) => {
  const found = /^<details>\s*(?:<summary>(.*?)<\/summary>)?(.*?)(<\/details>)?$/s.exec(line);
  if (!found || !reader.mayNest) return null;
  const [, ownTitle, rest = "", end] = found;
  const nextTitle = summaryLine.exec(reader.peek() ?? "")?.[1];
  const takesNext = !end && ownTitle === undefined && !rest && nextTitle !== undefined;
  if (takesNext) reader.take();
  const children = [
    ...new MarkdownReader(rest, readBlock, reader.depth).readBlocks(),
    ...(end ? [] : reader.readBlocks("</details>")),
  ];
  const block: Omit<ToggleBlock, "open"> = {
    id: newToolId("block"),
    type: "toggle",
    content: stripHeadingMarks((takesNext ? nextTitle : ownTitle) ?? ""),
    ...withChildren(children),
  };
  return [block as ToggleBlock];
};

function readColumn(attributes: string, reader: MarkdownReader): LayoutColumn {
  const blocks = reader.readBlocks("</column>");
  const width = Number(readTagAttribute(attributes, "width"));
  return {
    id: newToolId("column"),
    blocks: blocks.length > 0 ? blocks : [textBlock("paragraph", "")],
    ...(width > 0 && Number.isFinite(width) && { width }),
  };
}

const columns: Rule = (line, reader) => {
  if (line !== "<columns>" || !reader.mayNest) return null;
  const found: LayoutColumn[] = [];
  const isClosed = reader.hasColumnsEnd;
  for (let next = reader.peek(); next !== undefined; next = reader.peek()) {
    const column = /^<column(?:\s([^>]*))?>$/.exec(next);
    // Where the end was forgotten, all that follows would be lost.
    if (!column && !isClosed && next) break;
    reader.take();
    if (next === "</columns>") break;
    if (column) found.push(readColumn(column[1] ?? "", reader));
  }
  if (found.length < 2) return found[0]?.blocks ?? [];
  const block: ColumnsBlock = { id: newToolId("columns"), type: "columns", columns: found };
  return [block];
};

const button: Rule = (line) => {
  const [, target = "", label = ""] = /^<button\s+href="([^"]*)"\s*>(.*)<\/button>$/s.exec(line) ?? [];
  const isPage = /^page_[\w-]+$/.test(target);
  if (!label.trim() || !(isPage || /^(?:https?:\/\/|mailto:|tel:)[^"\s]+$/.test(target))) return null;
  const place = isPage ? { pageId: target, url: "" } : { pageId: "", url: target };
  const block: ButtonBlock = {
    id: newToolId("block"),
    type: "button",
    label: label.trim(),
    template: [],
    actions: [{ id: newToolId("action"), kind: "open", ...place }],
  };
  return [block];
};

/** A few lines must not become a table of millions of empty cells. */
const mostAddedCells = 100_000;

const table: Rule = (line, reader) => {
  if (!line.startsWith("|") || !isTableSeparator(reader.peek() ?? "")) return null;
  reader.take();
  const rows = [splitTableRow(line)];
  while (reader.peek()?.startsWith("|")) rows.push(splitTableRow(reader.take() ?? ""));
  const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0);
  const written = rows.reduce((count, row) => count + row.length, 0);
  const isEven = width * rows.length - written <= mostAddedCells;
  const block: TableBlock = {
    id: newToolId("block"),
    type: "table",
    rows: isEven ? rows.map((row) => [...row, ...Array<string>(width - row.length).fill("")]) : rows,
    headerRow: true,
  };
  return [block];
};

const divider: Rule = (line) =>
  ["---", "***", "___"].includes(line) ? [{ id: newToolId("block"), type: "divider" }] : null;

const heading: Rule = (line) => {
  const [, marks = "", content = ""] = /^(#{1,3})\s+(.*)$/s.exec(line) ?? [];
  return marks ? [textBlock(`heading${marks.length}` as TextBlockType, content)] : null;
};

const todo: Rule = (line) => {
  const [, mark, content = ""] = /^[-*]\s+\[([ xX])\]\s+(.*)$/s.exec(line) ?? [];
  if (mark === undefined) return null;
  const block: TodoBlock = { id: newToolId("block"), type: "todo", content, checked: mark !== " " };
  return [block];
};

/** A kind of line that has a marker and then its text. */
const marked =
  (type: TextBlockType, pattern: RegExp): Rule =>
  (line) => {
    const content = pattern.exec(line)?.[1];
    return content === undefined ? null : [textBlock(type, content)];
  };

/** The first that fits decides. */
const rules: readonly Rule[] = [
  code,
  callout,
  toggle,
  columns,
  button,
  table,
  divider,
  heading,
  todo,
  marked("bulleted", /^[-*+]\s+(.*)$/s),
  marked("numbered", /^\d+[.)]\s+(.*)$/s),
  marked("quote", /^>\s?(.*)$/s),
];

function readBlock(line: string, reader: MarkdownReader): Block[] {
  for (const rule of rules) {
    const blocks = rule(line, reader);
    if (blocks) return blocks;
  }
  return [textBlock("paragraph", line)];
}

/**
 * New blocks for a text that a model or an app wrote. Marks within a line stay as they are written: blocks read the
 * same ones.
 */
export const parseBlockMarkdown = (text: string): Block[] => new MarkdownReader(text, readBlock).readBlocks();
