import type { DatabaseBlock, Row } from "../../../model/records.ts";
import { cellValueText } from "../cells/valueLabel.ts";
import type { DatabaseCells } from "../computing/databaseCells.ts";
import { csvField } from "./parseCsv.ts";

/** Tells spreadsheets that the text is UTF-8. */
const byteOrderMark = "\uFEFF";

/** The rows with every property, hidden ones too, as people read their values. */
export function exportCsv(cells: DatabaseCells, rows: readonly Row[]): string {
  const { columns } = cells.block;
  const records = [
    columns.map(({ name }) => name),
    ...rows.map((row) => columns.map((column) => cellValueText(column, cells.valueOf(row, column)))),
  ];
  return byteOrderMark + records.map((record) => record.map(csvField).join(",")).join("\r\n");
}

export const csvFileName = ({ title }: DatabaseBlock): string => `${title || "Database"}.csv`;
