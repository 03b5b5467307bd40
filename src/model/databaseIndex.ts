import { localize } from "../i18n/localize.ts";
import { findBlockDeep, innerLists } from "./blocks/blockWalk.ts";
import type { PageMap } from "./pageMap.ts";
import { isPasswordLocked } from "./pageRules.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "./records.ts";

export interface DatabaseEntry {
  block: DatabaseBlock;
  /** The page that holds it, also for a database on the page of a row. */
  pageId: string;
  pageTitle: string;
  pageIcon: string;
  /** The page needs the notes password; see `UnlockNotesContext`. */
  isLocked: boolean;
}

export type DatabaseIndex = ReadonlyMap<string, DatabaseEntry>;

/** What was found before, by list and by database: records never change, so only edited ones are searched. */
const knownDatabases = new WeakMap<readonly Block[] | DatabaseBlock, readonly DatabaseBlock[]>();

function remembered<Place extends readonly Block[] | DatabaseBlock>(
  place: Place,
  search: (place: Place) => DatabaseBlock[],
): readonly DatabaseBlock[] {
  const found = knownDatabases.get(place) ?? search(place);
  knownDatabases.set(place, found);
  return found;
}

/** Every database in a list of blocks, those on the pages of rows included. */
export const databasesIn = (list: readonly Block[]): readonly DatabaseBlock[] =>
  remembered(list, (blocks) => blocks.flatMap(databasesOf));

function databasesOf(block: Block): readonly DatabaseBlock[] {
  const inside = () => innerLists(block).flatMap(databasesIn);
  return block.type === "database" ? remembered(block, () => [block, ...inside()]) : inside();
}

/** The entry of each database as it was last made: it stays the same object while nothing in it differs. */
const knownEntries = new WeakMap<DatabaseBlock, DatabaseEntry>();

function entryOf(block: DatabaseBlock, page: Page, isLocked: boolean): DatabaseEntry {
  const known = knownEntries.get(block);
  const pageTitle = page.title || "Untitled";
  const isSame =
    known?.pageId === page.id &&
    known.pageTitle === pageTitle &&
    known.pageIcon === page.icon &&
    known.isLocked === isLocked;
  if (isSame) return known;
  const entry = { block, pageId: page.id, pageTitle, pageIcon: page.icon, isLocked };
  knownEntries.set(block, entry);
  return entry;
}

/** The latest answer: handed out again as long as the entries are the same. */
let latest: { pages: PageMap; index: DatabaseIndex } | null = null;

/**
 * Every database of some pages. Asked again after a change elsewhere, it answers the very same index, so
 * that whatever was computed from it still holds.
 */
export function indexDatabases(pages: PageMap): DatabaseIndex {
  if (latest?.pages === pages) return latest.index;
  const index = new Map<string, DatabaseEntry>();
  for (const id in pages) {
    const page = pages[id] as Page;
    const databases = databasesIn(page.blocks);
    if (databases.length === 0) continue;
    const isLocked = isPasswordLocked(pages, page);
    for (const block of databases) index.set(block.id, entryOf(block, page, isLocked));
  }
  const before = latest?.index;
  const isSame = before?.size === index.size && [...index].every(([id, entry]) => before.get(id) === entry);
  latest = { pages, index: isSame && before ? before : index };
  return latest.index;
}

const withHiddenRows = new WeakMap<DatabaseIndex | DatabaseEntry, DatabaseIndex | DatabaseEntry>();

function once<Thing extends DatabaseIndex | DatabaseEntry>(thing: Thing, make: () => Thing): Thing {
  const made = (withHiddenRows.get(thing) as Thing | undefined) ?? make();
  withHiddenRows.set(thing, made);
  return made;
}

/**
 * The index for whoever has not given the notes password: databases on locked pages say how many rows they
 * have and nothing of what is in them, so that links, rollups and formulas elsewhere do not tell it.
 */
export function hideLockedRows(index: DatabaseIndex): DatabaseIndex {
  if (![...index.values()].some(({ isLocked }) => isLocked)) return index;
  const hide = (entry: DatabaseEntry) =>
    once(entry, () => {
      const [title] = entry.block.columns;
      const cells = title ? { [title.id]: localize("Locked") } : {};
      return { ...entry, block: { ...entry.block, rows: entry.block.rows.map(({ id }) => ({ id, cells })) } };
    });
  return once(
    index,
    () => new Map([...index].map(([id, entry]) => [id, entry.isLocked ? hide(entry) : entry])),
  );
}

/** The page that holds a database, also when it stands on the page of a row. */
export function pageOfDatabase(pages: PageMap, databaseId: string): Page | undefined {
  const holds = ({ blocks }: Page) =>
    findBlockDeep(blocks, databaseId) !== undefined ||
    databasesIn(blocks).some(({ id }) => id === databaseId);
  // Databases seldom move: the page that held it last is looked at first.
  const likely = pages[latest?.index.get(databaseId)?.pageId ?? ""];
  if (likely && holds(likely)) return likely;
  return Object.values(pages).find(holds);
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
