import { idList } from "../../../model/databaseIndex.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { findRow } from "../rows/findRow.ts";
import { type Signature, stampRow } from "../rows/stampRow.ts";
import type { PropertyPlace } from "./pairs.ts";

export interface CellPlace {
  databaseId: string;
  rowId: string;
  propertyId: string;
}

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

/** What rows link to, by their ids. */
type Links = ReadonlyMap<string, Iterable<string>>;

const isSame = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((id, index) => id === b[index]);

/** Writes links for some rows; rows that have them already stay untouched. The other side hears nothing of it. */
function writeLinks(database: DatabaseBlock, propertyId: string, links: Links, by: Signature): DatabaseBlock {
  if (links.size === 0) return database;
  const rows = mapShared(database.rows, (row) => {
    const linked = links.get(row.id);
    const ids = linked && [...linked];
    if (!ids || isSame(ids, idList(row.cells[propertyId]))) return row;
    return stampRow({ ...row, cells: { ...row.cells, [propertyId]: ids } }, by);
  });
  return rows === database.rows ? database : { ...database, rows };
}

/** What the rows on one side of a relation link to in the middle of an edit. */
class LinkedSide {
  readonly links = new Map<string, Set<string>>();

  constructor(
    readonly database: DatabaseBlock,
    readonly propertyId: string,
  ) {}

  of(rowId: string): Set<string> {
    const links =
      this.links.get(rowId) ?? new Set(idList(findRow(this.database, rowId)?.cells[this.propertyId]));
    this.links.set(rowId, links);
    return links;
  }
}

/**
 * Writes the links of one property for some of its rows, as if one after another, and brings the other side of the
 * relation in step. Where that takes one link only, rows that are linked now leave the ones they belonged to.
 * However many rows there are, each side is written once. Rows that are new (`areNew`) hold their links already, and
 * the other side does not know of them yet.
 */
export function setRelationCells(
  databases: DatabaseEdits,
  { databaseId, propertyId }: PropertyPlace,
  links: Links,
  by: Signature,
  areNew = false,
): void {
  const database = databases.get(databaseId);
  const property = database?.columns.find(({ id }) => id === propertyId);
  if (!database || !property || links.size === 0) return;
  const mirror = mirrorOf(databases, databaseId, property);
  const related = mirror && databases.get(mirror.databaseId);
  const own = new LinkedSide(database, propertyId);
  const isOwn = mirror?.databaseId === databaseId && mirror.property.id === propertyId;
  const other = isOwn ? own : related && new LinkedSide(related, mirror.property.id);
  const isLimited = mirror?.property.relationLimit === "one";

  for (const [rowId, ids] of links) {
    if (!findRow(database, rowId)) continue;
    const before = areNew ? new Set<string>() : new Set(own.of(rowId));
    const after = new Set(ids);
    own.links.set(rowId, new Set(after));
    if (!other) continue;
    for (const id of before) if (!after.has(id)) other.of(id).delete(rowId);
    for (const id of after) {
      const mirrored = other.of(id);
      // What was linked before stays as it is, unless the other side lost it.
      if (isLimited && !before.has(id)) {
        for (const owner of mirrored) if (owner !== rowId) own.of(owner).delete(id);
        mirrored.clear();
      }
      mirrored.add(rowId);
    }
  }

  databases.update(databaseId, (latest) => writeLinks(latest, propertyId, own.links, by));
  if (other && other !== own) {
    databases.update(other.database.id, (latest) => writeLinks(latest, other.propertyId, other.links, by));
  }
}

/** Writes the links of one cell; see `setRelationCells`. */
export function setRelationCell(
  databases: DatabaseEdits,
  { rowId, ...place }: CellPlace,
  ids: readonly string[],
  by: Signature,
): void {
  setRelationCells(databases, place, new Map([[rowId, ids]]), by);
}
