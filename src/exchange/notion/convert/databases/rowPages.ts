import { foldText } from "../cells/foldText.ts";
import { addTo, type PageFile } from "../exportFiles.ts";
import { notionIdsIn } from "../notionPaths.ts";
import { linesOf, readPageProperties } from "../page/pageFile.ts";
import type { CsvTable } from "./csvTable.ts";

export type PagesByTitle = ReadonlyMap<string, readonly PageFile[]>;

/** Notion leaves the title of a nameless row empty in the table, and calls its page "Untitled". */
function titleKey(title: string): string {
  const key = foldText(title);
  return key === "untitled" ? "" : key;
}

export function groupByTitle(pages: readonly PageFile[]): PagesByTitle {
  const groups = new Map<string, PageFile[]>();
  for (const page of pages) addTo(groups, titleKey(page.title), page);
  return groups;
}

/** A value as page and table write it alike: the paths of linked pages begin at different folders. */
function comparableValue(text: string): string {
  return notionIdsIn(text).join() || foldText(text);
}

/** Pages that name the same properties, by the values that they give them. */
interface Alike {
  columns: readonly number[];
  byValues: Map<string, PageFile[]>;
}

/** Pages of one title, so arranged that the one of a row is found without comparing it with all of them. */
function arrange(pages: readonly PageFile[], { header, properties: texts }: CsvTable): Alike[] {
  const names = header.map(foldText);
  const properties = names.map((_, index) => index).slice(1);
  const groups = new Map<string, Alike>();
  for (const page of pages) {
    const { values } = readPageProperties(linesOf(page.text), texts);
    const valueAt = (index: number) => comparableValue(values.get(names[index] ?? "") ?? "");
    const named = properties.filter((index) => values.has(names[index] ?? ""));
    // Notion leaves empty properties out: a page without any belongs to an empty row.
    const columns = named.length > 0 ? named : properties;
    const group = groups.get(columns.join()) ?? { columns, byValues: new Map<string, PageFile[]>() };
    groups.set(columns.join(), group);
    addTo(group.byValues, columns.map(valueAt).join("\0"), page);
  }
  return [...groups.values()].sort((a, b) => b.columns.length - a.columns.length);
}

/**
 * The page of each row whose title and properties are those of the row, by the row's number. Each page is given
 * to one row.
 */
export function matchRowPages(
  table: CsvTable,
  pages: PagesByTitle,
  taken: ReadonlySet<PageFile> = new Set(),
): Map<number, PageFile> {
  const arranged = new Map<string, Alike[]>();
  const matches = new Map<number, PageFile>();
  for (const [number, row] of table.rows.entries()) {
    const key = titleKey(row[0] ?? "");
    const sameTitle = pages.get(key);
    if (!sameTitle) continue;
    const groups =
      arranged.get(key) ??
      arrange(
        sameTitle.filter((page) => !taken.has(page)),
        table,
      );
    arranged.set(key, groups);
    const values = row.map(comparableValue);
    for (const { columns, byValues } of groups) {
      const page = byValues.get(columns.map((index) => values[index]).join("\0"))?.shift();
      if (!page) continue;
      matches.set(number, page);
      break;
    }
  }
  return matches;
}

/** As `matchRowPages`; then each row that is left takes the first page left that has its title. */
export function pairRowPages(table: CsvTable, pages: PagesByTitle): Map<number, PageFile> {
  const pairs = matchRowPages(table, pages);
  const taken = new Set(pairs.values());
  const left = new Map(
    Array.from(pages, ([key, group]) => [key, group.filter((page) => !taken.has(page))] as const),
  );
  for (const [number, row] of table.rows.entries()) {
    const page = pairs.has(number) ? undefined : left.get(titleKey(row[0] ?? ""))?.shift();
    if (page) pairs.set(number, page);
  }
  return pairs;
}
