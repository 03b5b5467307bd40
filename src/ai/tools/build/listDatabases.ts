/*
 * Turns the databases of a workspace into plain records that a model can read, so that it learns
 * ids, property names and types before it calls other tools. Databases come page by page, each
 * described together with the page on which it stands. Rows are told by their number and a few
 * titles, not by their cells.
 */
import { listViews } from "../../../model/blocks/savedViews.ts";
import { titleText } from "../../../model/databaseIndex.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Column, DatabaseBlock, Page, Workspace } from "../../../model/records.ts";
import { databasesOnPage } from "./databasesOnPage.ts";

const sampleCount = 8;

const describeProperty = ({ name, type, options, formula }: Column) => ({
  name,
  type,
  ...(options && { options }),
  ...(formula && { formula }),
});

const describeDatabase = (database: DatabaseBlock, { id, title }: Page) => ({
  id: database.id,
  title: database.title,
  page: { id, title: title || "Untitled" },
  properties: database.columns.map(describeProperty),
  views: listViews(database).map(({ name, view }) => `${name} (${view})`),
  rowCount: database.rows.length,
  sampleTitles: database.rows.slice(0, sampleCount).map((row) => titleText(database, row)),
});

interface DatabaseList {
  databases: ReturnType<typeof describeDatabase>[];
}

/** Every database that tools may use, as a model is told of it. */
export const listDatabases = ({ pages }: Workspace): DatabaseList => ({
  databases: Object.values(pages).flatMap((page) => {
    const databases = databasesOnPage(page);
    // A page behind the notes password gives an empty list, which `flatMap` drops, so not even the
    // titles of its databases are told.
    if (databases.length === 0 || isPasswordLocked(pages, page)) return [];
    return databases.map((database) => describeDatabase(database, page));
  }),
});
