import { type DatabaseEntry, indexDatabases } from "../../../../model/databaseIndex.ts";
import type { DatabaseBlock, FilterRule, Row } from "../../../../model/records.ts";
import { type DatabaseCells, databaseCells } from "../../computing/databaseCells.ts";
import { linkedDatabase } from "../../views/linkedView.ts";
import { activeViewIdOf } from "../../views/savedViews.ts";
import { shownRows } from "../../views/shownRows.ts";
import type { RowsSetting } from "../moduleConfig.ts";
import { isDatabaseHidden, type ModuleNotes } from "../moduleNotes.ts";
import { moduleFilterTest } from "./moduleFilter.ts";

/** The rows of a database that a tile is about. */
export interface RowSelection {
  database: DatabaseBlock;
  cells: DatabaseCells;
  /** The page that holds the database. */
  pageId: string;
  rows: readonly Row[];
  /** Whether the notes password hides a row. Nothing of it may be told. */
  isHidden(row: Row): boolean;
  /** The chosen view is gone, and all rows are there. */
  note?: "view-removed";
}

/** The database as the setting shows it; undefined when that is a view which is gone. */
function databaseInView(database: DatabaseBlock, { viewId }: { viewId: string }): DatabaseBlock | undefined {
  if (viewId === activeViewIdOf(database)) return database;
  const view = database.views?.find(({ id }) => id === viewId);
  return view && linkedDatabase(database, view);
}

/** Selects rows through the database's own views, so that a tile and the table beside it never differ. */
export function selectRows(
  notes: ModuleNotes,
  entry: DatabaseEntry,
  now: Date,
  setting: RowsSetting = "all",
  filters: readonly FilterRule[] = [],
): RowSelection {
  const { block: database, pageId } = entry;
  const index = indexDatabases(notes.workspace.pages);
  // The table beside the tile reads the same cells, as long as both ask for the same minute.
  const cellsOf = (block: DatabaseBlock) => databaseCells(block, index, notes.people);
  const cells = cellsOf(database);

  const shown = typeof setting === "object" ? databaseInView(database, setting) : database;
  const chosen = setting === "all" || !shown ? database.rows : shownRows(cellsOf(shown));
  const isAllHidden = isDatabaseHidden(notes, entry);
  const isHidden = ({ passwordLocked }: Row) =>
    isAllHidden || (passwordLocked === true && !notes.notesUnlocked);
  const tests = filters
    .map((rule) => moduleFilterTest(rule, cells, now, notes.meId))
    .filter((test) => test !== undefined);
  const rows = isAllHidden
    ? []
    : chosen.filter((row) => !isHidden(row) && tests.every((passes) => passes(row)));
  return { database, cells, pageId, rows, isHidden, ...(!shown && { note: "view-removed" }) };
}
