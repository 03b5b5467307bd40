import type { Column, DatabaseBlock, Row } from "../../../../model/records.ts";
import { isWebAddress } from "../cells/columnTypes.ts";
import { notionIdsIn } from "../notionPaths.ts";

/** A row that has a page, as other databases link it. */
export interface LinkedRow {
  rowId: string;
  databaseId: string;
  title: string;
}

/** A property whose cells name pages: what it is shows when all databases are there. */
export interface PossibleRelation {
  database: DatabaseBlock;
  column: Column;
  /** The filled cells as the table has them. */
  cells: { row: Row; text: string }[];
}

/** Notion writes a relation as the names of the linked pages, each with its file or address. */
export function mayBeRelation(values: readonly string[]): boolean {
  const filled = values.filter((value) => value.trim() !== "");
  return filled.length > 0 && filled.every((value) => notionIdsIn(value).length > 0);
}

/**
 * Decides what a property is whose cells name pages, and fills its cells: a relation when they lead to the rows of
 * one database, else text or web addresses.
 */
export function resolveRelation(
  { database, column, cells }: PossibleRelation,
  rows: ReadonlyMap<string, LinkedRow>,
  pageTitleOf: (notionId: string) => string | undefined,
): void {
  const linked = cells.map(({ row, text }) => {
    const ids = [...new Set(notionIdsIn(text))];
    return { row, text, ids, targets: ids.flatMap((id) => rows.get(id) ?? []) };
  });
  const [databaseId, ...otherIds] = new Set(
    linked.flatMap(({ targets }) => targets.map((target) => target.databaseId)),
  );
  if (databaseId && otherIds.length === 0) {
    Object.assign(column, { type: "relation", relationDatabaseId: databaseId });
    for (const row of database.rows) row.cells[column.id] = [];
    for (const { row, targets } of linked) row.cells[column.id] = targets.map(({ rowId }) => rowId);
    return;
  }
  const titlesOf = (ids: readonly string[]) =>
    ids.flatMap((id) => rows.get(id)?.title ?? pageTitleOf(id) ?? []);
  const isAddress = linked.every(({ text, ids }) => isWebAddress(text.trim()) && titlesOf(ids).length === 0);
  if (isAddress) column.type = "url";
  for (const { row, text, ids } of linked) row.cells[column.id] = titlesOf(ids).join(", ") || text.trim();
}
