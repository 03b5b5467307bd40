import { valueToText } from "../../formula/values/valueToText.ts";
import { escapeHtmlQuoted } from "../../model/export/inlineHtml.ts";
import type { DatabaseBlock, Row } from "../../model/records.ts";
import { writeTabbedCells } from "../../model/text/tabbedCells.ts";
import { parseCellText } from "../engine/cells/parseCellText.ts";
import { isPastableProperty } from "../engine/properties/propertyTypes.ts";
import { writeCells } from "../engine/rows/cellEdits.ts";
import type { DatabaseView } from "../views/databaseView.ts";
import { ownSignature } from "../views/ownSignature.ts";
import { idsBetween } from "./idsBetween.ts";
import type { ActiveCell } from "./useTableState.ts";

/** The cells in which these rows and these properties meet, in the order of the screen. */
export interface CellRange {
  rowIds: readonly string[];
  columnIds: readonly string[];
}

/** The rectangle between two cells. */
export const rangeBetween = (all: CellRange, a: ActiveCell, b: ActiveCell): CellRange => ({
  rowIds: idsBetween(all.rowIds, a.rowId, b.rowId),
  columnIds: idsBetween(all.columnIds, a.columnId, b.columnId),
});

export const isSingleCell = ({ rowIds, columnIds }: CellRange): boolean =>
  rowIds.length * columnIds.length <= 1;

/** The cell so many rows and properties further on, at the most the last one. */
export function cellFurtherOn(
  { rowIds, columnIds }: CellRange,
  { rowId, columnId }: ActiveCell,
  [rows, columns]: readonly [rows: number, columns: number],
): ActiveCell {
  const further = (ids: readonly string[], id: string, step: number) => ids[ids.indexOf(id) + step] ?? id;
  return { rowId: further(rowIds, rowId, rows), columnId: further(columnIds, columnId, columns) };
}

/** What a copied range puts on the clipboard: for spreadsheets and texts as people read it, and as it is stored. */
export function copyRange(
  view: Pick<DatabaseView, "block" | "valueOf">,
  { rowIds, columnIds }: CellRange,
): { texts: string; html: string; stored: unknown[][] } {
  const { block } = view;
  const byId = new Map(block.rows.map((row) => [row.id, row]));
  const rows = rowIds.flatMap((id) => byId.get(id) ?? []);
  const columns = columnIds.flatMap((id) => block.columns.find((column) => column.id === id) ?? []);
  const texts = rows.map((row) => columns.map((column) => valueToText(view.valueOf(row, column))));
  const lines = texts.map((cells) => cells.map((text) => `<td>${escapeHtmlQuoted(text)}</td>`).join(""));
  return {
    texts: writeTabbedCells(texts),
    html: `<table>${lines.map((cells) => `<tr>${cells}</tr>`).join("")}</table>`,
    stored: rows.map((row) => columns.map(({ id, type }) => ({ type, value: row.cells[id] ?? "" }))),
  };
}

/** The database with nothing in these cells, as far as people can write in them. */
export function clearRange(database: DatabaseBlock, { rowIds, columnIds }: CellRange): DatabaseBlock {
  const emptied: Row["cells"] = {};
  for (const column of database.columns) {
    if (columnIds.includes(column.id) && isPastableProperty(column))
      emptied[column.id] = parseCellText(column, "") ?? "";
  }
  return writeCells(database, new Map(rowIds.map((id) => [id, emptied])), ownSignature());
}
