import type { Column } from "../../../model/records.ts";

export { withoutPair } from "../../../model/properties/withoutPair.ts";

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
