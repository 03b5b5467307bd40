import type { TableBlock } from "../../../model/records.ts";
import { isTableSeparator, splitTableRow, tableLine } from "../../markdown/markdownTable.ts";
import { parseBlockMarkdown } from "../../markdown/parseBlockMarkdown.ts";
import { BuildError } from "../tool.ts";
import { quoteSnippet } from "../toolRecords.ts";
import { type LineSpan, leavesOut } from "./sentLines.ts";

/** The cells of a row as whoever reads its line takes them: without line breaks, for example. */
const shownCells = (row: readonly string[]) => splitTableRow(tableLine(row));

/** A row as it was sent. Cells that say what they said stay. */
function keepCells(row: readonly string[], was: readonly string[] = []): string[] {
  const shown = shownCells(was);
  return row.map((cell, at) => (shown[at] === cell ? (was[at] ?? cell) : cell));
}

const keyOf = (cells: readonly string[]) => JSON.stringify(cells);

/** The table as it was sent whole. */
function rewriteTable(table: TableBlock, sent: readonly string[]): TableBlock {
  const [read] = parseBlockMarkdown(sent.join("\n"));
  const known = new Map(table.rows.map((row) => [keyOf(shownCells(row)), row]));
  const rows = read?.type === "table" ? read.rows : [];
  return { ...table, rows: rows.map((row, at) => known.get(keyOf(row)) ?? keepCells(row, table.rows[at])) };
}

/** Whether each line is a row as wide as the table. */
export const areRowsOf = ({ rows }: TableBlock, sent: readonly string[]): boolean =>
  !isTableSeparator(sent[1] ?? "") &&
  sent.every((line) => line.trim().startsWith("|") && splitTableRow(line).length === rows[0]?.length);

/** Rows in the place of others, which may be none; nothing when no row is left. */
export function rewriteRows(
  table: TableBlock,
  { from, to }: LineSpan,
  sent: readonly string[],
): TableBlock | undefined {
  const { rows } = table;
  const name = tableLine(rows[from] ?? []);
  const hasTitles = isTableSeparator(sent[1] ?? "");
  if (hasTitles && from === 0) {
    const next = rewriteTable(table, sent);
    const isLost = (row: string[]) => row.some((cell) => cell.trim()) && !next.rows.includes(row);
    if (rows.slice(to).some(isLost)) throw leavesOut(name);
    return next;
  }
  // Some send the title row once more, so that theirs is a row.
  const lines = hasTitles && sent[0]?.trim() === tableLine(rows[0] ?? []) ? sent.slice(2) : sent;
  if (!areRowsOf(table, lines))
    throw new BuildError(
      `${quoteSnippet(name)} is a row of a table. Give rows with ${rows[0]?.length} cells, or name all lines of the table and give it whole.`,
    );
  const next = lines.map((line, at) =>
    keepCells(splitTableRow(line), from + at < to ? rows[from + at] : undefined),
  );
  const left = rows.toSpliced(from, to - from, ...next);
  // The row that comes up in the place of the titles holds none.
  const losesTitles = from === 0 && to > 0 && next.length === 0;
  return left.length > 0 ? { ...table, rows: left, ...(losesTitles && { headerRow: false }) } : undefined;
}
