import { nextRowNumberOf } from "../../../model/blocks/databases.ts";
import type { DatabaseEdits } from "../../../model/operations/databases.ts";
import type { DatabaseBlock, Row } from "../../../model/records.ts";
import { mirrorLinks } from "../relations/rowLinks.ts";
import type { Signature } from "./stampRow.ts";

/** Puts new rows at the end. They are numbered anew, as others may have added rows since they were made. */
export function appendRows(database: DatabaseBlock, rows: readonly Row[]): DatabaseBlock {
  const first = nextRowNumberOf(database);
  const numbered = rows.map((row, index) => ({ ...row, number: first + index }));
  return { ...database, rows: [...database.rows, ...numbered], nextRowNumber: first + rows.length };
}

/** Adds rows that `newRow` made to one of several databases, and lets the rows they link to know of them. */
export function addRows(
  databases: DatabaseEdits,
  databaseId: string,
  rows: readonly Row[],
  by: Signature,
): void {
  databases.update(databaseId, (latest) => appendRows(latest, rows));
  mirrorLinks(
    databases,
    databaseId,
    rows.map(({ id }) => id),
    by,
  );
}
