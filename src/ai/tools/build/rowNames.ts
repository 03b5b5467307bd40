import { rowTitle } from "../../../model/databaseIndex.ts";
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

export function noRowsMatched(database: DatabaseBlock): BuildError {
  const titles = database.rows.slice(0, mostOffered).map((row) => rowTitle(database, row));
  return new BuildError(
    `No rows matched in "${database.title}". Its rows include: ${titles.join(", ") || "none"}.`,
  );
}
