import { valueToText } from "../../../formula/values/valueToText.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { wholeCellText } from "../cells/valueLabel.ts";
import type { DatabaseCells } from "../computing/databaseCells.ts";
import { csvField } from "./parseCsv.ts";

/** Tells spreadsheets that the text is UTF-8. */
const byteOrderMark = "\uFEFF";

/** The rows with every property, hidden ones too, as people read their values. */
export function exportCsv(cells: DatabaseCells, rows: readonly Row[]): string {
  const { columns } = cells.block;
  const textOf = (row: Row, column: Column) =>
    wholeCellText(column, row) ?? valueToText(cells.valueOf(row, column));
  const records = [
    columns.map(({ name }) => name),
    ...rows.map((row) => columns.map((column) => textOf(row, column))),
  ];
  return byteOrderMark + records.map((record) => record.map(csvField).join(",")).join("\r\n");
}

export const csvFileName = ({ title }: DatabaseBlock): string => `${title || "Database"}.csv`;
