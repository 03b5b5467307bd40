import type { Bytes } from "../../../../model/bytes.ts";
import { dirName, fileExtension } from "../../fileNames.ts";
import { addTo, type ExportFiles, type PageFile, readExportFiles, type TableFile } from "../exportFiles.ts";
import { comparablePath, databasePath, namedAsDatabase, pathKey } from "../notionPaths.ts";
import { type CsvTable, readCsvTable } from "./csvTable.ts";
import { groupByTitle, matchRowPages, type PagesByTitle, pairRowPages } from "./rowPages.ts";

/** A database of the export: its table, and the pages of its rows. */
export interface ExportDatabase {
  /** The path of its table as written. */
  name: string;
  /** The path of its table without the ending, which is that of its folder, too. */
  path: string;
  table: CsvTable;
  pages: readonly PageFile[];
}

export interface ExportDatabases {
  /** By path. */
  databases: ReadonlyMap<string, ExportDatabase>;
  rowPages: ReadonlySet<PageFile>;
  /** Pages in a folder of several databases, none of which has a row for them. */
  strays: ReadonlySet<PageFile>;
}

/** Of the two tables of a database, this one has every row and property; the other shows what a view does. */
const wholeTable = /_all\.csv$/;

/**
 * The CSV files that are no databases: somebody attached them to a page. Notion puts its id into the names of
 * databases and writes each twice; others are told by the pages of their rows.
 */
export function attachedTables(texts: ReadonlyMap<string, Bytes>): string[] {
  const isNamed = namedAsDatabase(texts.keys());
  const unclear = [...texts.keys()].filter((path) => fileExtension(path) === ".csv" && !isNamed(path));
  if (unclear.length === 0) return [];
  const { databases } = findDatabases(readExportFiles(texts, {}));
  return unclear.filter((path) => !databases.get(databasePath(comparablePath(path)))?.pages.length);
}

/** Finds the databases and gives each page of a row to one of them. */
export function findDatabases({ tables, pages }: ExportFiles): ExportDatabases {
  const paths = [...tables.keys()];
  const tableOf = new Map<string, string>();
  for (const path of [...paths.filter((path) => wholeTable.test(path)), ...paths])
    if (!tableOf.has(databasePath(path))) tableOf.set(databasePath(path), path);

  const folders = new Map<string, PageFile[]>();
  for (const page of pages.values()) addTo(folders, dirName(page.path), page);
  const databasesByTitle = new Map<string, string[]>();
  for (const path of tableOf.keys()) addTo(databasesByTitle, pathKey(path), path);
  const pageTitles = new Set(Array.from(pages.keys(), (path) => pathKey(path.slice(0, -".md".length))));

  const rowPages = new Set<PageFile>();
  const titlesIn = new Map<string, PagesByTitle>();
  const ownPages = (path: string, table: CsvTable): Iterable<PageFile> => {
    const named = folders.get(path);
    if (named) return named;
    // Newer exports leave the id out of the names of folders.
    const title = pathKey(path);
    const titled = folders.get(title);
    if (titled) {
      const isAlone = databasesByTitle.get(title)?.length === 1 && !pageTitles.has(title);
      return isAlone ? titled : pairRowPages(table, groupByTitle(titled)).values();
    }
    // Others put the pages of rows beside the table.
    const folder = dirName(path);
    const titles = titlesIn.get(folder) ?? groupByTitle(folders.get(folder) ?? []);
    titlesIn.set(folder, titles);
    return matchRowPages(table, titles, rowPages).values();
  };

  const databases = new Map<string, ExportDatabase>();
  for (const [path, tablePath] of tableOf) {
    const { name, bytes } = tables.get(tablePath) as TableFile;
    const table = readCsvTable(bytes);
    const own = [...ownPages(path, table)].filter((page) => !rowPages.has(page));
    for (const page of own) rowPages.add(page);
    databases.set(path, { name, path, table, pages: own });
  }
  const strays = [...databasesByTitle.keys()]
    .filter((title) => !pageTitles.has(title) && !tableOf.has(title))
    .flatMap((title) => folders.get(title) ?? [])
    .filter((page) => !rowPages.has(page));
  return { databases, rowPages, strays: new Set(strays) };
}
