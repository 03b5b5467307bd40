import { tickMark } from "../foreign/checklists.ts";
import { languageMark } from "../foreign/codeBoxes.ts";
import type { ForeignHtml } from "../foreign/foreignHtml.ts";
import { isPastedText, type PastedBlock, type PastedImage, type PastedText } from "../pastedBlocks.ts";
import { codeLanguageName } from "../plainText.ts";
import { holdsBlocks, isBlockElement, isElement, isHiddenElement, tagOf } from "./elements.ts";
import { cellsOf, parseHtmlTable, rowsOf, tabbedLines } from "./htmlTables.ts";
import { elementInlineText, elementPlainText, inlineTextOf } from "./inlineText.ts";
import { type Look, lookIn } from "./looks.ts";

/** The source of a pasted picture: its own data or a web address; anything else is refused. */
function safeImageSource(address: string): string | null {
  if (/^data:image\//i.test(address)) return address;
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  return url.protocol === "http:" || url.protocol === "https:" ? url.href : null;
}

const textBlock = (type: PastedText["type"], content: string): PastedBlock[] =>
  content ? [{ type, content }] : [];

/** Adds many at once: more than a call takes as arguments. */
function addAll<Item>(list: Item[], items: readonly Item[]): void {
  for (const item of items) list.push(item);
}

/** A line that somebody left empty, as programs that write no paragraphs show it. */
const isEmptyLine = (element: Element) =>
  element.tagName === "DIV" &&
  element.parentElement?.tagName !== "LI" &&
  element.childElementCount === 1 &&
  !element.textContent?.trim() &&
  element.querySelector("br") !== null;

/**
 * Adds the blocks of some neighbouring nodes to those in front of them; runs of inline content become
 * blocks of the given kind.
 */
function readBlocks(
  blocks: PastedBlock[],
  nodes: Iterable<Node>,
  around: Look,
  kind: PastedText["type"] = "paragraph",
): void {
  let run: Node[] = [];
  const endRun = () => {
    if (run.length > 0) addAll(blocks, textBlock(kind, inlineTextOf(run, around)));
    run = [];
  };
  for (const node of nodes) {
    const isApart = isElement(node) && (isBlockElement(node) || holdsBlocks(node));
    if (!isApart) run.push(node);
    else if (!isHiddenElement(node)) {
      endRun();
      const known = parseRichElement(node, around);
      // Boxes without a meaning of their own are as good as what they hold.
      if (known) addAll(blocks, known);
      else readBlocks(blocks, node.childNodes, lookIn(node, around));
    }
  }
  endRun();
}

function parseRichHtmlBlocks(nodes: Iterable<Node>, around: Look, kind?: PastedText["type"]): PastedBlock[] {
  const blocks: PastedBlock[] = [];
  readBlocks(blocks, nodes, around, kind);
  return blocks;
}

const isImage = (block: PastedBlock): block is PastedImage => block.type === "image";

function parseFigure(figure: Element, around: Look): PastedBlock[] {
  const blocks = parseRichHtmlBlocks(figure.childNodes, around);
  const label = figure.querySelector("figcaption");
  const image = blocks.find(isImage);
  if (!image || !label) return blocks;
  const caption = elementPlainText(label);
  const written = elementInlineText(label, around);
  return blocks
    .filter((block) => !(isPastedText(block) && (block.content === caption || block.content === written)))
    .map((block) => (block === image ? { ...image, caption } : block));
}

/** Pages and mails place things with tables, too; a single cell is no table either. */
function isLayout(table: HTMLTableElement): boolean {
  if (/^(?:presentation|none)$/.test(table.getAttribute("role") ?? "")) return true;
  const rows = rowsOf(table).map((row) => cellsOf(row).length);
  if (rows.some((width) => width > 1)) return false;
  return rows.length < 2 || table.querySelector("table,img,h1,h2,h3,h4,h5,h6") !== null;
}

function parseTable(table: HTMLTableElement, around: Look): PastedBlock[] {
  if (isLayout(table)) {
    const cells = rowsOf(table).flatMap(cellsOf);
    return cells.flatMap((cell) => parseRichHtmlBlocks(cell.childNodes, lookIn(cell, around)));
  }
  const parsed = parseHtmlTable(table);
  if (!parsed) return tabbedLines(table).flatMap((line) => textBlock("paragraph", line));
  const { rows, headerRow } = parsed;
  const title = table.caption ? textBlock("paragraph", elementInlineText(table.caption, around)) : [];
  return rows.some((row) => row.some(Boolean)) ? [...title, { type: "table", rows, headerRow }] : title;
}

function parseListItem(item: Element, around: Look, kind: "bulleted" | "numbered"): PastedBlock[] {
  const tick = item.getAttribute(tickMark);
  const blocks = parseRichHtmlBlocks(item.childNodes, lookIn(item, around), kind);
  const at = blocks.findIndex((block) => block.type === "paragraph" || block.type === kind);
  const head = blocks[at];
  if (!head || !isPastedText(head)) return blocks;
  const children = [...(head.children ?? []), ...blocks.slice(at + 1)];
  // The text of a ticked item is struck out by itself.
  const content = tick === "true" ? head.content.replace(/^~~([^~]+)~~$/, "$1") : head.content;
  const entry: PastedText = {
    type: tick === null ? kind : "todo",
    content,
    ...(tick !== null && { checked: tick === "true" }),
    ...(children.length > 0 && { children }),
  };
  return [...blocks.slice(0, at), entry];
}

const isListEntry = (block: PastedBlock | undefined): block is PastedText =>
  !!block && ["bulleted", "numbered", "todo"].includes(block.type);

function parseList(list: Element, around: Look): PastedBlock[] {
  const kind = list.tagName === "OL" ? "numbered" : "bulleted";
  const blocks: PastedBlock[] = [];
  for (const child of list.children) {
    if (isHiddenElement(child)) continue;
    if (child.tagName === "LI") {
      addAll(blocks, parseListItem(child, around, kind));
      continue;
    }
    // Some editors put a nested list beside the item that it belongs to, not into it.
    const inner = parseRichHtmlBlocks([child], around);
    const owner = blocks.at(-1);
    if (/^[OU]L$/.test(child.tagName) && isListEntry(owner)) {
      owner.children = [...(owner.children ?? []), ...inner];
    } else addAll(blocks, inner);
  }
  return blocks;
}

function parseDetails(details: Element, around: Look): PastedBlock[] {
  const summary = [...details.children].find((child) => child.tagName === "SUMMARY");
  const rest = [...details.childNodes].filter((node) => node !== summary);
  const children = parseRichHtmlBlocks(rest, around);
  return [{ type: "toggle", content: summary ? elementInlineText(summary, around) : "", children }];
}

function parseCode(pre: Element): PastedBlock[] {
  const content = (pre.textContent ?? "").replace(/\n$/, "");
  const language = codeLanguageName(pre.getAttribute(languageMark) ?? "");
  return content.trim() ? [{ type: "code", content, language }] : [];
}

/** The blocks that one block-level element stands for; null for a box without a meaning of its own. */
function parseRichElement(element: Element, around: Look): PastedBlock[] | null {
  const tag = tagOf(element);
  switch (tag) {
    case "H1":
    case "H2":
    case "H3":
    case "H4":
    case "H5":
    case "H6": {
      const type = `heading${Math.min(Number(tag[1]), 3) as 1 | 2 | 3}` as const;
      // Headings are bold by themselves.
      const content = elementInlineText(element, around).replace(/^\*\*([^*]+)\*\*$/, "$1");
      return textBlock(type, content);
    }
    case "HR":
      return [{ type: "divider" }];
    case "IMG": {
      const src = safeImageSource(element.getAttribute("src") ?? "");
      return src ? [{ type: "image", src, alt: element.getAttribute("alt") ?? "", caption: "" }] : [];
    }
    case "FIGURE":
      return parseFigure(element, around);
    case "TABLE":
      return parseTable(element as HTMLTableElement, around);
    case "PRE":
      return parseCode(element);
    case "DETAILS":
      return parseDetails(element, around);
    case "BLOCKQUOTE":
      return parseRichHtmlBlocks(element.childNodes, lookIn(element, around)).map((block) =>
        block.type === "paragraph" ? { ...block, type: "quote" } : block,
      );
    case "UL":
    case "OL":
      return parseList(element, lookIn(element, around));
    default:
      return isEmptyLine(element) ? [{ type: "paragraph", content: "" }] : null;
  }
}

const structure = "h1,h2,h3,h4,h5,h6,p,ul,ol,table,img,details,blockquote,pre,figure,hr";
const isBlankLine = (block: PastedBlock | undefined) => block?.type === "paragraph" && block.content === "";

/** The blocks of HTML with a structure of its own; null when its plain text tells as much. */
export function parseRichHtml({ body, look }: ForeignHtml): PastedBlock[] | null {
  if (!body.querySelector(structure)) return null;
  const blocks = parseRichHtmlBlocks(body.childNodes, look);
  const first = blocks.findIndex((block) => !isBlankLine(block));
  const last = blocks.findLastIndex((block) => !isBlankLine(block));
  return first === -1 ? null : blocks.slice(first, last + 1);
}
