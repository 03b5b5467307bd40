/*
 * Runs the importer on files given as plain strings and makes its result easy to compare.
 * importTexts sorts the files into the maps that importNotionExport takes. From its result,
 * pageNamed and databaseOn pick a page and a database, and outline writes blocks as one line of
 * text, calling itself for nested blocks and for the rows of databases.
 */
import type { Block, DatabaseBlock, Page } from "../../../model/records.ts";
import type { ImportResult } from "../importTypes.ts";
import { importNotionExport } from "./importNotionExport.ts";

/** Ids as Notion writes them behind names. */
export const notionId = (number: number): string => `${number}`.padStart(32, "0");

/** Imports the texts under their paths; every other file counts as stored, by its own path. */
export function importTexts(files: Record<string, string>, more: { rootTitle?: string } = {}): ImportResult {
  const texts = new Map<string, Uint8Array<ArrayBuffer>>();
  const media = new Map<string, string>();
  const attachments = new Map<string, { ref: string; size: number }>();
  for (const [path, text] of Object.entries(files)) {
    // Only the ending decides: .md and .csv become UTF-8 bytes, .png is media, and anything else,
    // a .jpg too, is an attachment.
    if (/\.(?:md|csv)$/i.test(path)) texts.set(path, new TextEncoder().encode(text));
    else if (/\.png$/i.test(path)) media.set(path, path);
    else attachments.set(path, { ref: path, size: text.length });
  }
  return importNotionExport(texts, { media, attachments, ...more });
}

function words(block: Block): string {
  switch (block.type) {
    case "page":
      return "→";
    case "image":
      return block.dataUrl;
    case "file":
      return block.ref ?? "";
    case "embed":
      return `${block.url} ${block.caption}`.trim();
    case "equation":
      return block.expression;
    case "table":
      return block.rows.map((row) => row.join(" | ")).join(" / ");
    case "database":
      return `${block.title} [${block.rows.map((row) => `${Object.values(row.cells)[0]}: ${outline(row.blocks)}`).join(", ")}]`;
    case "callout":
      return `${block.calloutIcon} ${block.content}`;
    case "todo":
      return `${block.checked ? "✓" : "○"} ${block.content}`;
    default:
      return "content" in block ? block.content : "";
  }
}

/** Blocks in one line, nested ones in braces. */
export function outline(blocks: readonly Block[] = []): string {
  return blocks
    .map((block) => {
      const children = block.children?.length ? ` {${outline(block.children)}}` : "";
      return `${block.type} ${words(block)}`.trim() + children;
    })
    .join("; ");
}

/**
 * Throws for a missing title, so that a test names the page it lacks.
 */
export function pageNamed({ pages }: ImportResult, title: string): Page {
  const page = Object.values(pages).find((one) => one.title === title);
  if (!page) throw new Error(`No page “${title}”`);
  return page;
}

/**
 * Looks at the top level of the page only and takes the first database there.
 */
export function databaseOn(page: Page): DatabaseBlock {
  const database = page.blocks.find((block) => block.type === "database");
  if (!database) throw new Error(`No database on “${page.title}”`);
  return database;
}
