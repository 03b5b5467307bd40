import type { DatabaseEntry, DatabaseIndex } from "../../../model/databaseIndex.ts";
import { searchTest } from "../../../model/searchFolding.ts";

/** What a database is called: an untitled one goes by its page. */
export const databaseName = (entry: DatabaseEntry) => entry.block.title || entry.pageTitle;

/** The databases that a search finds by their name or page; the one that asks stands last. */
export function findDatabases(
  databases: DatabaseIndex,
  search: string,
  thisDatabaseId?: string,
): DatabaseEntry[] {
  const isFound = searchTest(search);
  const found = [...databases.values()].filter((entry) =>
    isFound(`${databaseName(entry)} ${entry.pageTitle}`),
  );
  const isThis = ({ block }: DatabaseEntry) => block.id === thisDatabaseId;
  return [...found.filter((entry) => !isThis(entry)), ...found.filter(isThis)];
}
