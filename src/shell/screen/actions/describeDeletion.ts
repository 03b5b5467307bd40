import { holdersIn, nestedLists } from "../../../model/blocks/blockWalk.ts";
import { isEmptyCell } from "../../../model/blocks/databases.ts";
import { listViews } from "../../../model/blocks/savedViews.ts";
import { hasSameStructure } from "../../../model/blocks/signature.ts";
import { databasesIn, pageOfDatabase, rowTitle, templateTitle } from "../../../model/databaseIndex.ts";
import { changedPages, pageIn } from "../../../model/pageMap.ts";
import type { Block, Column, DatabaseBlock, Workspace } from "../../../model/records.ts";

interface Named {
  id: string;
  name: string;
}

type Pair<Thing> = readonly [before: Thing, after: Thing];

/** What a list has lost. */
function missing<Item extends { id: string }>([before, after]: Pair<readonly Item[]>): Item[] {
  if (before.length <= after.length) return [];
  const left = new Set(after.map(({ id }) => id));
  return before.filter(({ id }) => !left.has(id));
}

/** The views of databases that stand elsewhere. */
const linkedViews = (blocks: readonly Block[]): Named[] =>
  blocks.flatMap((block) =>
    block.type === "view"
      ? [{ id: block.id, name: block.layout.name || "Untitled view" }]
      : nestedLists(block).flatMap(linkedViews),
  );

/** What a database has beside its rows, each with the name that people know it by. */
const partsOf = (database: DatabaseBlock): Named[] => [
  ...listViews(database).map(({ id, name }) => ({ id, name: name || "Untitled view" })),
  ...database.columns.map(({ id, name }) => ({ id, name: name || "Untitled" })),
  ...(database.templates ?? []).map((row) => ({ id: row.id, name: templateTitle(database, row) })),
];

/**
 * The databases that differ in two lists of one structure. This is asked at every letter: of long databases only
 * the row is looked into that was edited.
 */
function editedDatabases([before, after]: Pair<readonly Block[]>, found: Pair<DatabaseBlock>[] = []) {
  before.forEach((block, at) => {
    const now = after[at];
    if (!now || now === block) return;
    if (block.type === "database" && now.type === "database") found.push([block, now]);
    if (block.children && now.children) editedDatabases([block.children, now.children], found);
    const holders = holdersIn(now)?.holders;
    holdersIn(block)?.holders.forEach((holder, index) => {
      const next = holders?.[index];
      if (next && next !== holder) editedDatabases([holder.blocks ?? [], next.blocks ?? []], found);
    });
  });
  return found;
}

/** The options of all properties. */
const optionsOf = ({ columns }: DatabaseBlock): Named[] =>
  columns.flatMap(({ id, options = [] }) =>
    options.map((name) => ({ id: JSON.stringify([id, name]), name })),
  );

/** A property whose values were all lost with a change of its type. */
function findEmptied([was, is]: Pair<DatabaseBlock>): Column | undefined {
  const types = new Map(is.columns.map(({ id, type }) => [id, type]));
  const hasValues = ({ rows }: DatabaseBlock, id: string) =>
    rows.some(({ cells }) => !isEmptyCell(cells[id]));
  return was.columns.find(
    ({ id, type }) => types.has(id) && types.get(id) !== type && hasValues(was, id) && !hasValues(is, id),
  );
}

/** Says what an edit deleted of databases: rows, a whole one or a part of it. Nothing when all of that is still there. */
export function describeDeletion(before: Workspace, after: Workspace): string | undefined {
  const pages = changedPages(before, after).flatMap((id): Pair<readonly Block[]>[] => {
    const [was, is] = [pageIn(before, id), pageIn(after, id)];
    return was && is ? [[was.blocks, is.blocks]] : [];
  });
  const rebuilt = pages.filter(([was, is]) => !hasSameStructure(was, is));
  const databases = new Map(rebuilt.flatMap(([, is]) => databasesIn(is)).map((one) => [one.id, one]));
  const edited = pages.filter((pair) => !rebuilt.includes(pair)).flatMap((pair) => editedDatabases(pair));
  const gone: DatabaseBlock[] = [];
  for (const database of rebuilt.flatMap(([was]) => databasesIn(was))) {
    const now = databases.get(database.id);
    if (!now) gone.push(database);
    else if (now !== database) edited.push([database, now]);
  }

  for (const [was, is] of edited) {
    const [first, ...others] = missing([was.rows, is.rows]);
    if (first)
      return others.length > 0 ? `Deleted ${others.length + 1} rows` : `Deleted “${rowTitle(was, first)}”`;
  }
  // One that went to another page is still there.
  const lost = gone.find(({ id }) => !pageOfDatabase(after.pages, id));
  if (lost) return `Deleted “${lost.title || "Untitled database"}”`;
  const [part] = [
    ...edited.flatMap(([was, is]) => missing([partsOf(was), partsOf(is)])),
    ...rebuilt.flatMap(([was, is]) => missing([linkedViews(was), linkedViews(is)])),
  ];
  if (part) return `Deleted “${part.name}”`;
  for (const pair of edited.filter(([was, is]) => was.columns !== is.columns)) {
    const [option] = missing([optionsOf(pair[0]), optionsOf(pair[1])]);
    if (option) return `Deleted “${option.name}”`;
    const emptied = findEmptied(pair);
    if (emptied) return `Emptied “${emptied.name || "Untitled"}”`;
  }
  return undefined;
}
