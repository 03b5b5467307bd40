import { type FormulaValue, isDate } from "../../formula/formulaValue.ts";
import { valueToText } from "../../formula/values/valueToText.ts";
import { formatLocalDateTime, hasTimeOfDay } from "../../model/dateValues.ts";
import { escapeHtmlQuoted } from "../../model/export/inlineHtml.ts";
import { cellText } from "../../model/fileCells.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { CellValue, Column, ColumnType, DatabaseBlock, Row } from "../../model/records.ts";
import { writeTabbedCells } from "../../model/text/tabbedCells.ts";
import { plainNumberText } from "../engine/cells/numberFormat.ts";
import { parseCellText } from "../engine/cells/parseCellText.ts";
import { valueLabel, wholeCellText } from "../engine/cells/valueLabel.ts";
import {
  isDerivedProperty,
  isPastableProperty,
  isReferenceType,
} from "../engine/properties/propertyTypes.ts";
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

/** A cell as its property would be stored, were it no computed one. */
function copiedCell(
  { type, id }: Column,
  row: Row,
  value: FormulaValue,
): { type: ColumnType; value: CellValue } {
  if (!isDerivedProperty({ type })) return { type, value: row.cells[id] ?? "" };
  // Without the digits that computing leaves behind the last that shows.
  if (typeof value === "number") return { type: "number", value: Number(valueToText(value)) };
  if (typeof value === "boolean") return { type: "checkbox", value };
  if (!isDate(value)) return { type: "text", value: valueToText(value) };
  return { type: "date", value: formatLocalDateTime(value, hasTimeOfDay(value)) };
}

type ComputedCells = Pick<DatabaseView, "block" | "valueOf">;

/** A cell as people of the country read it, with all that it says. */
function cellLabel(view: ComputedCells, row: Row, column: Column): string {
  const whole = wholeCellText(column, row);
  return whole === undefined ? valueLabel(view.valueOf(row, column)) : plainNumberText(whole);
}

/** What one copied cell puts on the clipboard: its text, and the cell as it is stored. */
export function copyCell(view: ComputedCells, row: Row, column: Column): { text: string; stored: unknown } {
  const { type, id } = column;
  // Ids of rows and people would say nothing elsewhere.
  const isComputed = isDerivedProperty(column) || cellFormOf(type) === "number" || isReferenceType(type);
  const text = isComputed ? cellLabel(view, row, column) : cellText(type, row.cells[id]);
  return { text, stored: copiedCell(column, row, view.valueOf(row, column)) };
}

/** What a copied range puts on the clipboard: for spreadsheets and texts as people read it, and as it is stored. */
export function copyRange(
  view: ComputedCells,
  { rowIds, columnIds }: CellRange,
): { texts: string; html: string; stored: unknown[][] } {
  const { block } = view;
  const byId = new Map(block.rows.map((row) => [row.id, row]));
  const rows = rowIds.flatMap((id) => byId.get(id) ?? []);
  const columns = columnIds.flatMap((id) => block.columns.find((column) => column.id === id) ?? []);
  const texts = rows.map((row) => columns.map((column) => cellLabel(view, row, column)));
  const lines = texts.map((cells) => cells.map((text) => `<td>${escapeHtmlQuoted(text)}</td>`).join(""));
  return {
    texts: writeTabbedCells(texts),
    html: `<table>${lines.map((cells) => `<tr>${cells}</tr>`).join("")}</table>`,
    stored: rows.map((row) => columns.map((column) => copiedCell(column, row, view.valueOf(row, column)))),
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
