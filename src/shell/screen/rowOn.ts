/*
 * Looks for the database among the page's blocks and then for the row in it; the answer is
 * undefined when either is missing.
 */
import { findRow } from "../../database/engine/rows/findRow.ts";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import type { Page, Row } from "../../model/records.ts";
import type { RowPlace } from "../../pages/view/pageViewProps.ts";

/** A row of a database on a page. */
export function rowOn(page: Page, { databaseId, rowId }: RowPlace): Row | undefined {
  const database = findDatabaseBlock(page.blocks, databaseId);
  return database ? findRow(database, rowId) : undefined;
}
