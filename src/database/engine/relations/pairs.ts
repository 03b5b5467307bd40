import { mapShared } from "../../../model/mapShared.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";

export interface PropertyPlace {
  databaseId: string;
  propertyId: string;
}

/** The other side of a two-way relation, as far as the property itself says. */
export function pairOf(property: Column | undefined): PropertyPlace | null {
  if (property?.type !== "relation") return null;
  const { relationDatabaseId: databaseId, relationPairColumnId: propertyId } = property;
  return databaseId && propertyId ? { databaseId, propertyId } : null;
}

/**
 * The property on the other side that a change leaves without its pair: the relation was deleted, became
 * another type or links elsewhere. The database that holds it should forget the pair (`withoutPair`).
 */
export function abandonedPair(before: Column, after?: Column): PropertyPlace | null {
  const pair = pairOf(before);
  const kept = pairOf(after);
  return kept?.databaseId === pair?.databaseId && kept?.propertyId === pair?.propertyId ? null : pair;
}

/** Makes a two-way relation one-way. */
export function withoutPair(database: DatabaseBlock, propertyId: string): DatabaseBlock {
  const columns = mapShared(database.columns, (column) => {
    if (column.id !== propertyId || column.relationPairColumnId === undefined) return column;
    const { relationPairColumnId: _pair, ...rest } = column;
    return rest;
  });
  return columns === database.columns ? database : { ...database, columns };
}
