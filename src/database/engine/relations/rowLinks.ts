import { idList } from "../../../model/databaseIndex.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import { findRow } from "../rows/findRow.ts";
import { mirrorOf, setRelationCell, type TouchRow, writeLinks } from "./setRelationCell.ts";

/**
 * Lets the other sides of its relations know of a row that was added with links, such as a copy. Where a
 * related row can belong to one only, it stays where it is, and the new row goes without.
 */
export function mirrorLinks(
  databases: DatabaseEdits,
  databaseId: string,
  rowId: string,
  touchRow: TouchRow,
): void {
  const database = databases.get(databaseId);
  const row = database && findRow(database, rowId);
  for (const property of row ? database.columns : []) {
    const ids = idList(row?.cells[property.id]);
    const mirror = mirrorOf(databases, databaseId, property);
    const related = mirror && databases.get(mirror.databaseId);
    if (!related || ids.length === 0) continue;
    const isFree = (id: string) => {
      const owners = idList(findRow(related, id)?.cells[mirror.property.id]);
      return mirror.property.relationLimit !== "one" || owners.every((owner) => owner === rowId);
    };
    const place = { databaseId, rowId, propertyId: property.id };
    databases.update(databaseId, (latest) =>
      writeLinks(latest, property.id, new Map([[rowId, []]]), (untouched) => untouched),
    );
    setRelationCell(databases, place, ids.filter(isFree), touchRow);
  }
}
