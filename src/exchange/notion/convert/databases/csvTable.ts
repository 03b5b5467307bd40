import { localize } from "../../../../i18n/localize.ts";
import type { Bytes } from "../../../../model/bytes.ts";
import { parseCsvRows } from "../cells/csvRows.ts";
import { foldText } from "../cells/foldText.ts";

/** The CSV file of a database. */
export interface CsvTable {
  header: string[];
  /** As long as the header, each. */
  rows: string[][];
  /** The folded names of all properties but the title. */
  propertyNames: ReadonlySet<string>;
}

export function readCsvTable(bytes: Bytes): CsvTable {
  // Decoding drops the byte-order mark.
  const [header = [localize("Name")], ...rows] = parseCsvRows(new TextDecoder().decode(bytes));
  return {
    header,
    rows: rows.map((row) => header.map((_, index) => row[index] ?? "")),
    propertyNames: new Set(header.slice(1).map(foldText)),
  };
}
