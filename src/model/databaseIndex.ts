import { innerLists } from "./blocks/blockWalk.ts";
import type { PageMap } from "./pageMap.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "./records.ts";

export interface DatabaseEntry {
  block: DatabaseBlock;
  /** The page that holds it, also for a database on the page of a row. */
  pageId: string;
  pageTitle: string;
  pageIcon: string;
}

export type DatabaseIndex = ReadonlyMap<string, DatabaseEntry>;

/** The databases of each block list: stored lists never change, so only edited pages are searched again. */
const knownDatabases = new WeakMap<readonly Block[], DatabaseBlock[]>();

function databasesIn(blocks: readonly Block[]): DatabaseBlock[] {
  const known = knownDatabases.get(blocks);
  if (known) return known;
  const found = blocks.flatMap((block) => [
    ...(block.type === "database" ? [block] : []),
    ...innerLists(block).flatMap(databasesIn),
  ]);
  knownDatabases.set(blocks, found);
  return found;
}

export function collectDatabases(
  blocks: readonly Block[],
  page: Page,
  index: Map<string, DatabaseEntry>,
): void {
  for (const block of databasesIn(blocks)) {
    index.set(block.id, {
      block,
      pageId: page.id,
      pageTitle: page.title || "Untitled",
      pageIcon: page.icon,
    });
  }
}

export function indexDatabases(pages: PageMap): DatabaseIndex {
  const index = new Map<string, DatabaseEntry>();
  for (const id in pages) {
    const page = pages[id];
    if (page) collectDatabases(page.blocks, page, index);
  }
  return index;
}

/** The text of a row's title cell; empty when there is none. */
export function titleText(database: DatabaseBlock, row: Row): string {
  return String(row.cells[database.columns[0]?.id ?? ""] ?? "");
}

export function rowTitle(database: DatabaseBlock, row: Row): string {
  return titleText(database, row) || "Untitled";
}

export function templateTitle(database: DatabaseBlock, template: Row): string {
  return template.templateName?.trim() || titleText(database, template).trim() || "Untitled template";
}

/** The ids in a cell of people or related rows; a text separated by commas is read as a list too. */
export function idList(value: CellValue | undefined): string[] {
  if (Array.isArray(value)) return value;
  if (typeof value !== "string") return [];
  return value
    .split(",")
    .map((id) => id.trim())
    .filter(Boolean);
}
