import { findDatabaseBlock, nextRowNumberOf, updateDatabaseBlock } from "../blocks/databases.ts";
import { databasesIn } from "../databaseIndex.ts";
import type { Page } from "../records.ts";

/** No two rows have one number: those that a change adds to the newest page come after what others added meanwhile. */
export function renumberRows(merged: Page, newest: Page): Page {
  const blocks = databasesIn(merged.blocks).reduce((current, { id, rows }) => {
    const theirs = findDatabaseBlock(newest.blocks, id);
    if (!theirs || theirs.rows === rows) return current;
    const [known, taken] = [new Map<string, number | undefined>(), new Set<number>()];
    for (const row of theirs.rows) {
      known.set(row.id, row.number);
      if (row.number !== undefined) taken.add(row.number);
    }
    if (!rows.some((row) => !known.has(row.id) && taken.has(row.number ?? 0))) return current;
    let number = nextRowNumberOf(theirs);
    return updateDatabaseBlock(current, id, (database) => ({
      ...database,
      // Merging lets those of the change keep their numbers.
      rows: database.rows.map((row) => ({
        ...row,
        number: known.has(row.id) ? known.get(row.id) : number++,
      })),
      nextRowNumber: number,
    }));
  }, merged.blocks);
  return blocks === merged.blocks ? merged : { ...merged, blocks };
}
