import type { ReactNode } from "react";
import type { FormulaValue } from "../../formula/formulaValue.ts";
import type { DatabaseIndex } from "../../model/databaseIndex.ts";
import type { Person } from "../../model/people.ts";
import type { CellValue, Column, ColumnType, DatabaseBlock, Row } from "../../model/records.ts";
import type { CellResult } from "../engine/cellResult.ts";

/**
 * What the view of a database hands to each of its layouts (table, board, list, gallery, calendar, chart).
 * A layout draws rows and calls these; it never computes a cell or builds a block by itself.
 */
export interface DatabaseView {
  block: DatabaseBlock;
  databases: DatabaseIndex;
  /** Whose names the cells show. */
  people: readonly Person[];

  /** The title property first, then every other one that this view shows. */
  visibleColumns: readonly Column[];
  /** The rows to show, in their order: searched, filtered, sorted. */
  filteredRows: readonly Row[];
  /** Cells are computed when they are first read, and kept until something that they depend on changes. */
  cellOf(row: Row, column: Column): CellResult;
  /** The value of a cell, null when its computation failed. */
  valueOf(row: Row, column: Column): FormulaValue;

  /** How many rows a group, a board column or a list draws. */
  rowLimit: number;
  /** Draws nothing while `total` rows fit. */
  loadMoreButton(total: number): ReactNode;

  /**
   * Every edit goes through here: it is made at once over the latest block, also when that was not drawn
   * yet, and answers the very same block when there is nothing to do. So an edit still works when it is
   * called on a view that was drawn earlier; what it reads must come from `latest`.
   */
  change(edit: (latest: DatabaseBlock) => DatabaseBlock): void;
  /** `newOption` becomes an option of the property first. */
  setCell(rowId: string, columnId: string, value: CellValue, newOption?: string): void;
  setCells(columnId: string, values: ReadonlyMap<string, CellValue>): void;
  /** The row with the time and the person of this moment. */
  stampRow(row: Row): Row;
  moveRow(rowId: string, targetId: string, after: boolean): void;
  removeRows(ids: ReadonlySet<string>): void;
  /** Answers the new row. Without a template given, the default one applies; null stands for none. */
  addRow(cells?: Row["cells"], open?: boolean, template?: Row | null): Row;
  insertRowBelow(rowId: string): void;
  /** Opens the page of a row. */
  showRow(rowId: string): void;
  editTemplate(templateId: string): void;
  newTemplate(): void;
  addProperty(type: ColumnType, index?: number, name?: string): void;

  /** The table row or board card that is being dragged; while there is one, the page scrolls at its edges. */
  draggedRowId: string | null;
  dragRow(rowId: string | null): void;
}

/** What draws the rows of a database in one way. */
export interface LayoutProps {
  view: DatabaseView;
}

/** Where the rows of a linked view come from, and what it shows of that. */
export interface LinkedFrom {
  /** Names the database and its page. */
  label: string;
  /** Opens the page that holds the database. */
  open?(): void;
  /** A chart shows its controls only while this is on. */
  editing: boolean;
  onToggleEditing?(): void;
}

/** What shows a database, with everything around its rows. */
export interface DatabaseBlockViewProps {
  block: DatabaseBlock;
  /** Changes the database as it is by then, at once. */
  onUpdate(change: (latest: DatabaseBlock) => DatabaseBlock): void;
  onRemove(): void;
  /** Only for the view of a database that stands elsewhere. */
  linkedFrom?: LinkedFrom;
}
