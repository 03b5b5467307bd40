import { idList } from "../../../model/databaseIndex.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { Row } from "../../../model/records.ts";
import { findRow } from "../rows/findRow.ts";
import type { Signature } from "../rows/stampRow.ts";
import { mirrorOf, setRelationCells } from "./setRelationCell.ts";

/** Lets the other sides of its relations know of rows that were just added with links in them. */
export function mirrorLinks(
  databases: DatabaseEdits,
  databaseId: string,
  rowIds: readonly string[],
  by: Signature,
): void {
  const database = databases.get(databaseId);
  if (!database) return;
  for (const { id: propertyId, type } of database.columns) {
    if (type !== "relation") continue;
    const links = rowIds
      .map((id): [string, string[]] => [id, idList(findRow(database, id)?.cells[propertyId])])
      .filter(([, ids]) => ids.length > 0);
    setRelationCells(databases, { databaseId, propertyId }, new Map(links), by, true);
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
