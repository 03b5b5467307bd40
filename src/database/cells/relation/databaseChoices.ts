import type { DatabaseEntry, DatabaseIndex } from "../../../model/databaseIndex.ts";

/** What a database is called: an untitled one goes by its page. */
export const databaseName = (entry: DatabaseEntry) => entry.block.title || entry.pageTitle;

/** The databases that a search finds by their name or page; the one that asks stands last. */
export function findDatabases(
  databases: DatabaseIndex,
  search: string,
  thisDatabaseId?: string,
): DatabaseEntry[] {
  const wanted = search.trim().toLowerCase();
  const found = [...databases.values()].filter((entry) =>
    `${databaseName(entry)} ${entry.pageTitle}`.toLowerCase().includes(wanted),
  );
  const isThis = ({ block }: DatabaseEntry) => block.id === thisDatabaseId;
  return [...found.filter((entry) => !isThis(entry)), ...found.filter(isThis)];
}
