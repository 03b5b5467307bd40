import { idList } from "../../../model/databaseIndex.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";

interface KnownPlaces {
  rows: readonly Row[];
  places: ReadonlyMap<string, number>;
}

/**
 * Where the rows stood when somebody last looked, for each database. An edit of cells leaves its list of
 * properties and the places of its rows as they are, so they serve for the next state too.
 */
const knownPlaces = new WeakMap<readonly Column[], KnownPlaces>();

/** The place of a row in its database, or -1, without going through all of them. */
export function placeOfRow({ columns, rows }: DatabaseBlock, id: string): number {
  let known = knownPlaces.get(columns);
  const likely = known?.places.get(id);
  if (likely !== undefined && rows[likely]?.id === id) return likely;
  if (known?.rows !== rows) {
    known = { rows, places: new Map(rows.map((row, place) => [row.id, place])) };
    knownPlaces.set(columns, known);
  }
  return known.places.get(id) ?? -1;
}

export function findRow(database: DatabaseBlock, id: string): Row | undefined {
  return database.rows[placeOfRow(database, id)];
}

/** The rows of the related database that a cell links to, in the cell's order and without those that are gone. */
export function linkedRows(related: DatabaseBlock, cell: CellValue | undefined): Row[] {
  return idList(cell)
    .map((id) => findRow(related, id))
    .filter((row) => row !== undefined);
}
