import { idList } from "../../../model/databaseIndex.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { findRow } from "../rows/findRow.ts";

export interface CellPlace {
  databaseId: string;
  rowId: string;
  propertyId: string;
}

/** Gives a row the time and the person of the edit. */
export type TouchRow = (row: Row) => Row;

/** The property that holds the same links from the other side. */
export interface Mirror {
  databaseId: string;
  property: Column;
}

/**
 * The other side of a relation: its pair, or the property itself for links among the rows of one database.
 * None when the pair was deleted, holds something else by now or belongs to another property: links written
 * there would take the place of what a person typed.
 */
export function mirrorOf(
  databases: Pick<DatabaseEdits, "get">,
  databaseId: string,
  property: Column,
): Mirror | null {
  const { type, relationDatabaseId, relationPairColumnId } = property;
  if (type !== "relation" || !relationDatabaseId) return null;
  if (!relationPairColumnId) return relationDatabaseId === databaseId ? { databaseId, property } : null;
  const related = databases.get(relationDatabaseId);
  const pair = related?.columns.find(({ id }) => id === relationPairColumnId);
  const pointsBack =
    pair?.type === "relation" &&
    pair.relationDatabaseId === databaseId &&
    pair.relationPairColumnId === property.id;
  return pointsBack ? { databaseId: relationDatabaseId, property: pair } : null;
}

type Links = ReadonlyMap<string, readonly string[]>;

const isSame = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((id, index) => id === b[index]);

/** Writes links for some rows by their ids; rows that have them already stay untouched. */
export function writeLinks(database: DatabaseBlock, propertyId: string, links: Links, touchRow: TouchRow) {
  if (links.size === 0) return database;
  const rows = mapShared(database.rows, (row) => {
    const ids = links.get(row.id);
    if (!ids || isSame(ids, idList(row.cells[propertyId]))) return row;
    return touchRow({ ...row, cells: { ...row.cells, [propertyId]: [...ids] } });
  });
  return rows === database.rows ? database : { ...database, rows };
}

/**
 * Writes the links of a cell, and brings the other side of the relation in step. Where that takes one link
 * only, rows that are linked now leave the ones they belonged to.
 */
export function setRelationCell(
  databases: DatabaseEdits,
  { databaseId, rowId, propertyId }: CellPlace,
  ids: readonly string[],
  touchRow: TouchRow,
): void {
  const database = databases.get(databaseId);
  const property = database?.columns.find(({ id }) => id === propertyId);
  const row = database && findRow(database, rowId);
  if (!property || !row) return;
  const before = idList(row.cells[propertyId]);
  const write = (place: string, column: string, links: Links) =>
    databases.update(place, (latest) => writeLinks(latest, column, links, touchRow));
  write(databaseId, propertyId, new Map([[rowId, ids]]));

  const mirror = mirrorOf(databases, databaseId, property);
  const related = mirror && databases.get(mirror.databaseId);
  if (!related) return;
  const linksOf = (id: string) => idList(findRow(related, id)?.cells[mirror.property.id]);
  const isLimited = mirror.property.relationLimit === "one";
  const mirrored = new Map<string, string[]>();
  /** The rows that others have to give up, by those others. */
  const givenUp = new Map<string, string[]>();
  for (const id of before) {
    if (!ids.includes(id))
      mirrored.set(
        id,
        linksOf(id).filter((link) => link !== rowId),
      );
  }
  for (const id of ids) {
    const links = linksOf(id);
    // What was linked before stays as it is, unless the other side lost it.
    if (isLimited && !before.includes(id)) {
      for (const owner of links) if (owner !== rowId) givenUp.set(owner, [...(givenUp.get(owner) ?? []), id]);
      mirrored.set(id, [rowId]);
    } else if (!links.includes(rowId)) mirrored.set(id, [...links, rowId]);
  }
  write(mirror.databaseId, mirror.property.id, mirrored);

  const latest = databases.get(databaseId);
  if (!latest || givenUp.size === 0) return;
  const kept = [...givenUp].map(([owner, gone]): [string, string[]] => [
    owner,
    idList(findRow(latest, owner)?.cells[propertyId]).filter((id) => !gone.includes(id)),
  ]);
  write(databaseId, propertyId, new Map(kept));
}
