import type { BlockOf } from "../../model/kinds/blockKind.ts";
import type { Block, BlockType, DatabaseBlock, TextBlockType } from "../../model/records.ts";
import { tableCellText } from "./markdownTable.ts";
import { defaultCalloutIcon } from "./markdownTags.ts";

/** The titles of the pages that the reader may know of, by their ids. */
export type PageTitles = Pick<ReadonlyMap<string, string>, "get">;

/** What kinds of one text begin with; those without an entry have no marker. */
const markdownLinePrefixes: { readonly [Type in TextBlockType]?: string } = {
  heading1: "# ",
  heading2: "## ",
  heading3: "### ",
  bulleted: "- ",
  numbered: "1. ",
  quote: "> ",
};

interface Printing {
  titles: PageTitles;
  /** Blocks inside the block, so many steps further in. */
  inner(blocks: readonly Block[] | undefined, steps?: number): string[];
}

/** The lines of a block without what stands around it; its children follow unless it prints them itself. */
type Printer<Kind extends Block = Block> = (block: Kind, printing: Printing) => string[];

const step = "  ";

const line =
  (prefix = ""): Printer<BlockOf<TextBlockType>> =>
  ({ content }) => [prefix + content];
const nothing: Printer = () => [];
const tableLine = (cells: readonly unknown[]) => `| ${cells.map(tableCellText).join(" | ")} |`;
const separator = (cells: readonly unknown[]) => `|${" --- |".repeat(cells.length)}`;

function printDatabase({ title, id, columns, rows }: DatabaseBlock): string[] {
  return [
    `**${title || "Database"}** (database id ${id})`,
    "",
    tableLine(columns.map(({ name }) => name)),
    separator(columns),
    ...rows.map(({ cells }) => tableLine(columns.map((column) => cells[column.id]))),
  ];
}

const printers: { readonly [Type in BlockType]: Printer<BlockOf<Type>> } = {
  paragraph: line(),
  heading1: line(markdownLinePrefixes.heading1),
  heading2: line(markdownLinePrefixes.heading2),
  heading3: line(markdownLinePrefixes.heading3),
  bulleted: line(markdownLinePrefixes.bulleted),
  numbered: line(markdownLinePrefixes.numbered),
  quote: line(markdownLinePrefixes.quote),
  todo: ({ checked, content }) => [`- [${checked ? "x" : " "}] ${content}`],
  code: ({ language = "", content }) => [`\`\`\`${language}`, ...content.split("\n"), "```"],
  callout: ({ calloutIcon, backgroundColor, content, children }, { inner }) => {
    const color = backgroundColor ? ` color="${backgroundColor}"` : "";
    const start = `<callout icon="${calloutIcon || defaultCalloutIcon}"${color}>${content}`;
    // Behind further lines of text the end tag would not be read as one, and all that follows would end up inside.
    const isLong = children?.length || content.includes("\n");
    return isLong ? [start, ...inner(children), "</callout>"] : [`${start}</callout>`];
  },
  toggle: ({ content, children }, { inner }) => [
    `<details><summary>${content.replaceAll("\n", " ")}</summary>`,
    ...inner(children),
    "</details>",
  ],
  columns: ({ columns }, { inner }) => [
    "<columns>",
    ...columns.flatMap(({ width, blocks }) => [
      `${step}<column${width ? ` width="${width}"` : ""}>`,
      ...inner(blocks, 2),
      `${step}</column>`,
    ]),
    "</columns>",
  ],
  button: ({ label, actions }) => {
    if (!label) return [];
    const [action, ...others] = actions ?? [];
    const target = action?.kind === "open" && others.length === 0 ? action.pageId || action.url : "";
    return [target ? `<button href="${target}">${label}</button>` : `[button: ${label}]`];
  },
  table: ({ rows }) => {
    const [head, ...rest] = rows;
    return head ? [tableLine(head), separator(head), ...rest.map(tableLine)] : [];
  },
  divider: () => ["---"],
  page: ({ pageId }, { titles }) => [`[Subpage: ${titles.get(pageId) || "Untitled"}] (id ${pageId})`],
  image: ({ caption }) => [caption ? `[image] ${caption}` : "[image]"],
  embed: ({ url, caption }) => [[url, caption].filter(Boolean).join(" ")],
  file: ({ name }) => [`[file: ${name}]`],
  equation: ({ expression }) => [`$$${expression}$$`],
  addon: ({ text }) => (text ? [text] : []),
  view: ({ databaseId, layout }) =>
    databaseId ? [`[View "${layout?.name ?? ""}" of database id ${databaseId}]`] : [],
  database: printDatabase,
  toc: nothing,
  breadcrumb: nothing,
};

const printsChildren: readonly BlockType[] = ["callout", "toggle", "database"];

/** Kinds of later versions are shown as texts. */
const printUnknown: Printer = (block) =>
  "content" in block && typeof block.content === "string" ? [block.content] : [];

/** Blocks as lines for a model or an app to read, and mostly to write back. */
export function printBlockMarkdown(
  blocks: readonly Block[] | undefined,
  titles: PageTitles,
  indent = "",
): string[] {
  if (!Array.isArray(blocks)) return [];
  const inner: Printing["inner"] = (list, steps = 1) => printBlockMarkdown(list, titles, step.repeat(steps));
  const linesOf = (block: Block): string[] => {
    if (typeof block !== "object" || block === null) return [];
    const print = Object.hasOwn(printers, block.type) ? (printers[block.type] as Printer) : printUnknown;
    const own = print(block, { titles, inner });
    return printsChildren.includes(block.type) ? own : own.concat(inner(block.children));
  };
  return blocks.flatMap(linesOf).map((text) => text && indent + text);
}
