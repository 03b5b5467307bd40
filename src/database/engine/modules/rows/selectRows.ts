import { activeViewIdOf } from "../../../../model/blocks/savedViews.ts";
import { type DatabaseEntry, indexDatabases } from "../../../../model/databaseIndex.ts";
import { formatLocalDay, localZone } from "../../../../model/dateValues.ts";
import type { Column, DatabaseBlock, FilterRule, Row } from "../../../../model/records.ts";
import { type DatabaseCells, databaseCells } from "../../computing/databaseCells.ts";
import { linkedDatabase } from "../../views/linkedView.ts";
import { shownRows } from "../../views/shownRows.ts";
import type { RowsSetting } from "../moduleConfig.ts";
import { isDatabaseHidden, type ModuleNotes } from "../moduleNotes.ts";
import { moduleFilterTest } from "./moduleFilter.ts";
import { type IsSame, rowMemory } from "./rowMemory.ts";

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
  /**
   * Something of each row, by its name. It is read again only for rows that changed, and while all of it is the
   * same so is the list. `columns` are those whose computed values it reads.
   */
  read<Value>(
    name: string,
    read: (row: Row) => Value,
    columns: readonly (Column | undefined)[],
    isSame?: IsSame<Value>,
  ): readonly Value[];
  /** Works out a result from such lists, unless they are those of the last time. */
  once<Result>(inputs: readonly unknown[], work: () => Result): Result;
}

interface Wish {
  /** Tells apart what is remembered, also for different people. */
  tile: string;
  rows?: RowsSetting | undefined;
  filters?: readonly FilterRule[] | undefined;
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
  { tile, rows: setting = "all", filters = [] }: Wish,
): RowSelection {
  const { block: database, pageId } = entry;
  const { meId, notesUnlocked } = notes;
  const index = indexDatabases(notes.workspace.pages);
  // Of this minute, whatever the tile counts by: the table beside it reads the same cells.
  const cellsOf = (block: DatabaseBlock) => databaseCells(block, index, notes.people);
  const cells = cellsOf(database);
  const isAllHidden = isDatabaseHidden(notes, entry);
  const isHidden = ({ passwordLocked }: Row) => isAllHidden || (passwordLocked === true && !notesUnlocked);

  const state = `${formatLocalDay(now)} ${localZone()} ${pageId}`;
  const memory = rowMemory(database.columns, tile, state);
  const readRows =
    (rows: readonly Row[]): RowSelection["read"] =>
    (name, read, columns, isSame = Object.is) => {
      const around = columns.map((column) => (column ? cells.surroundingsOf(column) : ""));
      return memory.read(name, around.join(), rows, read, isSame);
    };

  const shown = typeof setting === "object" ? databaseInView(database, setting) : database;
  let rows = setting === "all" || !shown ? database.rows : shownRows(cellsOf(shown));
  if (!notesUnlocked) rows = rows.filter((row) => !isHidden(row));
  const tests = filters
    .map((rule) => moduleFilterTest(rule, cells, now, meId))
    .filter((test) => test !== undefined);
  if (tests.length > 0) {
    const columns = tests.map(({ column }) => column);
    const passes = readRows(rows)("filter", (row) => tests.every((test) => test.passes(row)), columns);
    rows = rows.filter((_, place) => passes[place]);
  }
  return {
    ...{ database, cells, pageId, rows, isHidden },
    ...(!shown && { note: "view-removed" }),
    read: readRows(rows),
    once: (inputs, work) => memory.once(inputs, work),
  };
}
