import { findRow } from "../../../database/engine/rows/findRow.ts";
import { rowTitle } from "../../../model/databaseIndex.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { DatabaseBlock, Page, Row, Workspace } from "../../../model/records.ts";
import { databasesOnPage } from "./databasesOnPage.ts";

export interface RowPlace {
  /** The page on which the database stands. */
  page: Page;
  database: DatabaseBlock;
  row: Row;
  title: string;
}

/**
 * The first row with an id, or one that passes a test, as far as its page may be read: what is behind the notes
 * password is not found.
 */
export function findRowPage(
  { pages }: Workspace,
  rowIdOrTest: string | ((row: Row) => boolean),
): RowPlace | undefined {
  const find = (database: DatabaseBlock) =>
    typeof rowIdOrTest === "string"
      ? findRow(database, rowIdOrTest)
      : database.rows.find((row) => !row.passwordLocked && rowIdOrTest(row));
  for (const page of Object.values(pages)) {
    const databases = databasesOnPage(page);
    if (databases.length === 0 || isPasswordLocked(pages, page)) continue;
    for (const database of databases) {
      const row = find(database);
      if (row && !row.passwordLocked) return { page, database, row, title: rowTitle(database, row) };
    }
  }
  return undefined;
}
