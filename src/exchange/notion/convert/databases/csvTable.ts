import { localize } from "../../../../i18n/localize.ts";
import type { Bytes } from "../../../../model/bytes.ts";
import { parseCsvRows } from "../cells/csvRows.ts";
import { foldText } from "../cells/foldText.ts";
import { linesOf, type PropertyTexts } from "../page/pageFile.ts";

/** The CSV file of a database. */
export interface CsvTable {
  header: string[];
  /** As long as the header, each. */
  rows: string[][];
  /** How the pages of rows write all of it but the title. */
  properties: PropertyTexts;
}

export function readCsvTable(bytes: Bytes): CsvTable {
  // Decoding drops the byte-order mark.
  const [header = [localize("Name")], ...rows] = parseCsvRows(new TextDecoder().decode(bytes));
  const furtherLines = rows.flatMap((row) =>
    row.slice(1).flatMap((cell) => (cell.includes("\n") ? linesOf(cell).slice(1).map(foldText) : [])),
  );
  return {
    header,
    rows: rows.map((row) => header.map((_, index) => row[index] ?? "")),
    properties: {
      names: new Set(header.slice(1).map(foldText)),
      furtherLines: new Set(furtherLines.filter((line) => line !== "")),
    },
  };
}
