import type { BlockOf } from "../../../model/kinds/blockKind.ts";
import { isKnownKind } from "../../../model/kinds/blockKinds.ts";
import type { Block, BlockType, ButtonBlock, DatabaseBlock, TableBlock } from "../../../model/records.ts";
import { isTableSeparator, splitTableRow, tableLine } from "../markdownTable.ts";
import { newToolId } from "../newToolId.ts";
import { frameKinds } from "./frameKinds.ts";
import { lineKinds, textLines } from "./lineKinds.ts";
import { type MarkdownKind, type MarkdownRule, partsOf } from "./markdownKind.ts";

const separator = (cells: readonly unknown[]) => `|${" --- |".repeat(cells.length)}`;

/** A few lines must not become a table of millions of empty cells. */
const mostAddedCells = 100_000;

const readTable: MarkdownRule = (line, reader) => {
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

const table: MarkdownKind<TableBlock> = {
  print: (block) => {
    const [head, ...rest] = partsOf(block, block.rows.map(tableLine));
    return head ? [head, separator(block.rows[0] ?? []), ...rest] : [];
  },
  read: readTable,
};

const readButton: MarkdownRule = (line) => {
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

const button: MarkdownKind<ButtonBlock> = {
  print: (block) => {
    const { label, actions } = block;
    if (!label) return [];
    const [action, ...others] = actions ?? [];
    const target = action?.kind === "open" && others.length === 0 ? action.pageId || action.url : "";
    const line = target ? `<button href="${target}">${label}</button>` : `[button: ${label}]`;
    return partsOf(block, [line], [label]);
  },
  read: readButton,
};

const database: MarkdownKind<DatabaseBlock> = {
  print: ({ title, id, columns, rows }) => [
    `**${title || "Database"}** (database id ${id})`,
    "",
    tableLine(columns.map(({ name }) => name)),
    separator(columns),
    ...rows.map(({ cells }) => tableLine(columns.map((column) => cells[column.id]))),
  ],
  framesChildren: true,
  read: null,
};

const unseen: MarkdownKind = { print: () => [], read: null };

const { paragraph, ...markedLines } = lineKinds;

/** Every kind of block as models and apps know it. The first whose `read` takes a line decides what that becomes. */
export const markdownKinds: { readonly [Type in BlockType]: MarkdownKind<BlockOf<Type>> } = {
  ...frameKinds,
  button,
  table,
  divider: {
    print: () => ["---"],
    read: (line) =>
      ["---", "***", "___"].includes(line) ? [{ id: newToolId("block"), type: "divider" }] : null,
  },
  ...markedLines,
  page: {
    print: ({ pageId }, { titles }) => [`[Subpage: ${titles.get(pageId) || "Untitled"}] (id ${pageId})`],
    read: null,
  },
  image: { print: ({ caption }) => [caption ? `[image] ${caption}` : "[image]"], read: null },
  embed: { print: ({ url, caption }) => [[url, caption].filter(Boolean).join(" ")], read: null },
  file: { print: ({ name }) => [`[file: ${name}]`], read: null },
  equation: { print: ({ expression }) => [`$$${expression}$$`], read: null },
  addon: { print: ({ text }) => (text ? [text] : []), read: null },
  view: {
    print: ({ databaseId, layout }) =>
      databaseId ? [`[View "${layout?.name ?? ""}" of database id ${databaseId}]`] : [],
    read: null,
  },
  database,
  toc: unseen,
  breadcrumb: unseen,
  // Whatever no other kind takes is a text.
  paragraph,
};

/** Kinds of later versions are shown as texts. */
const later: MarkdownKind = {
  print: (block) =>
    "content" in block && typeof block.content === "string" ? textLines(block as BlockOf<"paragraph">) : [],
  read: null,
};

export const markdownKindOf = ({ type }: Pick<Block, "type">): MarkdownKind =>
  isKnownKind(type) ? (markdownKinds[type] as MarkdownKind) : later;
