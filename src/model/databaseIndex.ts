import { localize } from "../i18n/localize.ts";
import { findBlockDeep, innerLists } from "./blocks/blockWalk.ts";
import { kindOf } from "./kinds/blockKinds.ts";
import type { PageMap } from "./pageMap.ts";
import { isPasswordLocked } from "./pageRules.ts";
import { pagesWhere } from "./pagesWhere.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "./records.ts";

export interface DatabaseEntry {
  block: DatabaseBlock;
  /** The page that holds it, also for a database on the page of a row. */
  pageId: string;
  pageTitle: string;
  pageIcon: string;
  /** The page needs the notes password, or the row on whose page it stands; see `UnlockNotesContext`. */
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

const none: readonly DatabaseBlock[] = [];

/** Every database in a list of blocks, those on the pages of rows included. */
export const databasesIn = (list: readonly Block[]): readonly DatabaseBlock[] =>
  remembered(list, (blocks) => {
    const found: DatabaseBlock[] = [];
    for (const block of blocks) for (const database of databasesOf(block)) found.push(database);
    return found;
  });

function databasesOf(block: Block): readonly DatabaseBlock[] {
  if (block.type === "database") return remembered(block, () => [block, ...databasesInside(block)]);
  return databasesInside(block);
}

function databasesInside(block: Block): readonly DatabaseBlock[] {
  // Most blocks hold no others: making and joining their empty lists would take most of the time.
  return block.children || kindOf(block).lists ? innerLists(block).flatMap(databasesIn) : none;
}

const knownOnLockedRows = new WeakMap<DatabaseBlock, readonly DatabaseBlock[]>();

/** The databases on the pages of those rows that need the notes password themselves. */
function databasesOnLockedRows(database: DatabaseBlock): readonly DatabaseBlock[] {
  const known = knownOnLockedRows.get(database);
  if (known) return known;
  const found = database.rows.flatMap(({ passwordLocked, blocks }) =>
    passwordLocked && blocks ? databasesIn(blocks) : [],
  );
  knownOnLockedRows.set(database, found);
  return found;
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

const pagesWithDatabases = pagesWhere(({ blocks }) => databasesIn(blocks).length > 0);

const knownIndexes = new WeakMap<PageMap, DatabaseIndex>();
/**
 * The latest two answers, handed out again as long as their entries are the same. They are two because the real
 * pages are asked for in turns with those that `visibleWorkspace` makes of them.
 */
let latest: readonly DatabaseIndex[] = [];

function keep(index: DatabaseIndex): DatabaseIndex {
  if (!latest.includes(index)) latest = [index, ...latest.slice(0, 1)];
  return index;
}

/**
 * Every database of some pages. Asked again after a change elsewhere, it answers the very same index, so
 * that whatever was computed from it still holds.
 */
export function indexDatabases(pages: PageMap): DatabaseIndex {
  const known = knownIndexes.get(pages);
  if (known) return keep(known);
  const found = new Map<string, DatabaseEntry>();
  for (const page of pagesWithDatabases(pages)) {
    const databases = databasesIn(page.blocks);
    const isLocked = isPasswordLocked(pages, page);
    const onLockedRows = databases.flatMap(databasesOnLockedRows);
    for (const block of databases) {
      found.set(block.id, entryOf(block, page, isLocked || onLockedRows.includes(block)));
    }
  }
  const isSame = (before: DatabaseIndex) =>
    before.size === found.size && [...found].every(([id, entry]) => before.get(id) === entry);
  const index = keep(latest.find(isSame) ?? found);
  knownIndexes.set(pages, index);
  return index;
}

const withHiddenRows = new WeakMap<object, object>();

function once<Thing extends DatabaseIndex | DatabaseEntry | DatabaseBlock>(
  thing: Thing,
  make: () => Thing,
): Thing {
  const made = (withHiddenRows.get(thing) as Thing | undefined) ?? make();
  withHiddenRows.set(thing, made);
  return made;
}

/** A database on a locked page: it says how many rows it has and nothing of what is in them. */
export const withoutRowContents = (database: DatabaseBlock): DatabaseBlock =>
  once(database, () => {
    const [title] = database.columns;
    const cells = title ? { [title.id]: localize("Locked") } : {};
    const { templates: _rows, defaultTemplateId: _first, ...rest } = database;
    return { ...rest, rows: database.rows.map(({ id }) => ({ id, cells })) };
  });

/**
 * The index for whoever has not given the notes password: without the rows of databases on locked pages, so that
 * links, rollups and formulas elsewhere do not tell them.
 */
export function hideLockedRows(index: DatabaseIndex): DatabaseIndex {
  if (![...index.values()].some(({ isLocked }) => isLocked)) return index;
  const hide = (entry: DatabaseEntry) =>
    once(entry, () => ({ ...entry, block: withoutRowContents(entry.block) }));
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
  const likely = pages[latest[0]?.get(databaseId)?.pageId ?? ""];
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
