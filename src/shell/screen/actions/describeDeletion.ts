import { listViews } from "../../../database/engine/views/savedViews.ts";
import { nestedLists } from "../../../model/blocks/blockWalk.ts";
import { hasSameStructure } from "../../../model/blocks/signature.ts";
import { databasesIn, pageOfDatabase, rowTitle, templateTitle } from "../../../model/databaseIndex.ts";
import { changedPageIds, type PageMap } from "../../../model/pageMap.ts";
import type { Block, DatabaseBlock } from "../../../model/records.ts";

interface Named {
  id: string;
  name: string;
}

/** What a list has lost. This is asked at every letter, and then lists are as long as before. */
function missing<Item extends { id: string }>(before: readonly Item[], after: readonly Item[]): Item[] {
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

const viewsLostIn = (before: readonly Block[], after: readonly Block[]) =>
  hasSameStructure(before, after) ? [] : missing(linkedViews(before), linkedViews(after));

/** What a database has beside its rows, each with the name that people know it by. */
const partsOf = (database: DatabaseBlock): Named[] => [
  ...listViews(database).map(({ id, name }) => ({ id, name: name || "Untitled view" })),
  ...database.columns.map(({ id, name }) => ({ id, name: name || "Untitled" })),
  ...(database.templates ?? []).map((row) => ({ id: row.id, name: templateTitle(database, row) })),
];

/** Says what an edit deleted of databases: rows, a whole one or a part of it. Nothing when all of that is still there. */
export function describeDeletion(before: PageMap, after: PageMap): string | undefined {
  const changed = changedPageIds(before, after).flatMap((id) => {
    const [was, is] = [before[id], after[id]];
    return was && is ? [[was.blocks, is.blocks] as const] : [];
  });
  const databases = new Map(changed.flatMap(([, is]) => databasesIn(is)).map((one) => [one.id, one]));
  const gone: DatabaseBlock[] = [];
  const parts = changed.flatMap(([was, is]) => viewsLostIn(was, is));

  for (const database of changed.flatMap(([was]) => databasesIn(was))) {
    const now = databases.get(database.id);
    if (now === database) continue;
    if (!now) {
      gone.push(database);
      continue;
    }
    const rows = missing(database.rows, now.rows);
    if (rows.length > 1) return `Deleted ${rows.length} rows`;
    if (rows[0]) return `Deleted “${rowTitle(database, rows[0])}”`;
    parts.push(...missing(partsOf(database), partsOf(now)));
  }
  // One that went to another page is still there.
  const lost = gone.find(({ id }) => !pageOfDatabase(after, id));
  if (lost) return `Deleted “${lost.title || "Untitled database"}”`;
  return parts[0] && `Deleted “${parts[0].name}”`;
}
