import { idList } from "../../../model/databaseIndex.ts";
import { newId } from "../../../model/ids.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import { freeName } from "../../../model/properties/freeName.ts";
import type { Column, DatabaseBlock } from "../../../model/records.ts";
import { deleteProperty, updateProperty } from "../properties/schemaChanges.ts";
import { withoutPair } from "./pairs.ts";
import { mirrorOf } from "./setRelationCell.ts";

/** What a person chooses before two databases are related. */
export interface RelationSetup {
  name: string;
  /** The database to relate to. */
  targetId: string;
  twoWay: boolean;
  /** Each row may link to one other only. */
  limit: boolean;
  /** The name of the property that a two-way relation makes on the other side. */
  pairName: string;
}

/** The choices to begin with; `targetName` is what the related database is called on screen. */
export function startRelationSetup(
  property: Column,
  own: DatabaseBlock | undefined,
  targetId: string,
  targetName: string,
  twoWay: boolean,
): RelationSetup {
  const isUnnamed = !property.relationDatabaseId && /^Relation( \d+)?$/.test(property.name);
  return {
    name: isUnnamed ? targetName : property.name,
    targetId,
    twoWay,
    limit: property.relationLimit === "one",
    pairName: targetId === own?.id ? `${property.name || "Related"} (related)` : own?.title || "Related",
  };
}

const findProperty = (databases: DatabaseEdits, databaseId: string, propertyId: string) =>
  databases.get(databaseId)?.columns.find(({ id }) => id === propertyId);

/** Makes a two-way relation one-way: the property on the other side goes, with its cells. */
export function removePairProperty(databases: DatabaseEdits, databaseId: string, propertyId: string): void {
  const property = findProperty(databases, databaseId, propertyId);
  const mirror = property && mirrorOf(databases, databaseId, property);
  if (mirror && mirror.property.id !== propertyId) {
    databases.update(mirror.databaseId, (related) => {
      const shrunk = deleteProperty(related, mirror.property.id);
      // Its only property stays, since rows need a title.
      return shrunk === related ? withoutPair(related, mirror.property.id) : shrunk;
    });
  }
  databases.update(databaseId, (own) => withoutPair(own, propertyId));
}

/** A new property that holds the links of another one from the other side. */
function addPair(
  related: DatabaseBlock,
  own: DatabaseBlock,
  propertyId: string,
  pair: Pick<Column, "id" | "name">,
): DatabaseBlock {
  const links = new Map<string, string[]>();
  for (const row of own.rows) {
    for (const id of new Set(idList(row.cells[propertyId]))) {
      const known = links.get(id);
      if (known) known.push(row.id);
      else links.set(id, [row.id]);
    }
  }
  const rows = related.rows.map((row) => {
    const ids = links.get(row.id);
    return ids ? { ...row, cells: { ...row.cells, [pair.id]: ids } } : row;
  });
  const property: Column = {
    id: pair.id,
    name: freeName(related.columns, pair.name),
    type: "relation",
    width: 200,
    relationDatabaseId: own.id,
    relationPairColumnId: propertyId,
  };
  return { ...related, columns: [...related.columns, property], rows };
}

/** Relates a property to a database as chosen. Links that the rows have already show on the other side too. */
export function applyRelationSetup(
  databases: DatabaseEdits,
  databaseId: string,
  propertyId: string,
  { name, targetId, twoWay, limit, pairName }: RelationSetup,
): void {
  removePairProperty(databases, databaseId, propertyId);
  const pairId = twoWay && databases.get(targetId) ? newId("col") : undefined;
  databases.update(databaseId, (own) => {
    const property = own.columns.find(({ id }) => id === propertyId);
    if (!property) return own;
    const { relationLimit: _limit, ...settings } = property;
    return updateProperty(own, propertyId, {
      ...settings,
      name: name.trim() || property.name,
      relationDatabaseId: targetId,
      ...(pairId && { relationPairColumnId: pairId }),
      ...(limit && { relationLimit: "one" }),
    });
  });
  const own = databases.get(databaseId);
  if (!pairId || !own) return;
  const pair = { id: pairId, name: pairName.trim() || "Related" };
  databases.update(targetId, (related) => addPair(related, own, propertyId, pair));
}

/** Leaves a relation without a database to link to. */
export function clearRelation(databases: DatabaseEdits, databaseId: string, propertyId: string): void {
  removePairProperty(databases, databaseId, propertyId);
  databases.update(databaseId, (own) => {
    const property = own.columns.find(({ id }) => id === propertyId);
    if (!property?.relationDatabaseId) return own;
    const { relationDatabaseId: _related, ...rest } = property;
    return updateProperty(own, propertyId, rest);
  });
}
