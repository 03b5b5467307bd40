import { idList } from "../../../model/databaseIndex.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Row } from "../../../model/records.ts";
import { findRow } from "../rows/findRow.ts";
import { mirrorOf, setRelationCell, type TouchRow, writeLinks } from "./setRelationCell.ts";

/** Lets the other sides of its relations know of a row that was just added with links in it. */
export function mirrorLinks(
  databases: DatabaseEdits,
  databaseId: string,
  rowId: string,
  touchRow: TouchRow,
): void {
  const database = databases.get(databaseId);
  const row = database && findRow(database, rowId);
  for (const { id: propertyId, type } of row ? database.columns : []) {
    const ids = type === "relation" ? idList(row?.cells[propertyId]) : [];
    if (ids.length === 0) continue;
    // As if it had none yet and got them now.
    databases.update(databaseId, (latest) =>
      writeLinks(latest, propertyId, new Map([[rowId, []]]), (untouched) => untouched),
    );
    setRelationCell(databases, { databaseId, rowId, propertyId }, ids, touchRow);
  }
}

/**
 * A copy of a row as it may be added beside the original: without links to rows that can belong to one only,
 * which the copy would take away. Its other links are for `mirrorLinks`, once it was added.
 */
export function withoutTakenLinks(databases: DatabaseEdits, databaseId: string, row: Row): Row {
  const cells = { ...row.cells };
  for (const property of databases.get(databaseId)?.columns ?? []) {
    const mirror = mirrorOf(databases, databaseId, property);
    const related = mirror?.property.relationLimit === "one" && databases.get(mirror.databaseId);
    if (!related) continue;
    cells[property.id] = idList(cells[property.id]).filter(
      (id) => idList(findRow(related, id)?.cells[mirror.property.id]).length === 0,
    );
  }
  return { ...row, cells };
}
