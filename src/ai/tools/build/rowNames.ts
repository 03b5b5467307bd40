import { findRow } from "../../../database/engine/rows/findRow.ts";
import { rowTitle } from "../../../model/databaseIndex.ts";
import { cellText } from "../../../model/fileCells.ts";
import type { DatabaseBlock, Row } from "../../../model/records.ts";
import { BuildError } from "../tool.ts";
import { listNames } from "./summarizeBuild.ts";

const mostNamed = 8;
const mostOffered = 15;

/** The line that tells what a call did to rows; `deed` says it with their number: "Change 2 rows in". */
export function summarizeRows(
  deed: (count: string) => string,
  database: DatabaseBlock,
  rows: readonly Row[],
): string {
  const names = rows.map((row) => rowTitle(database, row));
  const count = `${rows.length} row${rows.length === 1 ? "" : "s"}`;
  return `${deed(count)} “${database.title || "Untitled"}”: ${listNames(names, mostNamed)}`;
}

const mostToldCells = 3;

/** Several rows have the title by which a call names one: it is told what else they hold, and their ids. */
export function severalRowsMatch(database: DatabaseBlock, name: string, ids: readonly string[]): BuildError {
  const rows = ids.slice(0, mostOffered).map((id) => {
    const { cells = {} } = findRow(database, id) ?? {};
    const texts = database.columns
      .filter(({ type }, at) => at > 0 && type !== "relation" && type !== "person")
      .map((column) => cellText(column.type, cells[column.id]));
    const told = texts.filter(Boolean).slice(0, mostToldCells).join(", ");
    return told ? `${id} (${told})` : id;
  });
  return new BuildError(
    `${ids.length} rows in "${database.title}" are called "${name}". Give the id of the one you mean: ${rows.join("; ")}.`,
  );
}

export function noRowsMatched(database: DatabaseBlock): BuildError {
  const titles = database.rows.slice(0, mostOffered).map((row) => rowTitle(database, row));
  return new BuildError(
    `No rows matched in "${database.title}". Its rows include: ${titles.join(", ") || "none"}.`,
  );
}
