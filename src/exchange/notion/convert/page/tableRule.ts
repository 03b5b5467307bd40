/*
 * Reads a pipe table into one table block with a header row. It begins only where the next line
 * starts like a separator, and ends at the first line without a pipe at both ends.
 */
import { plainNotionText } from "../text/plainText.ts";
import type { BlockRule } from "./pageReader.ts";

export const isTableLine = (text: string): boolean => text.startsWith("|") && text.endsWith("|");
const isSeparatorCell = (cell: string) => /^:?-{3,}:?$/.test(cell);

/**
 * An escaped pipe does not split: `| c\|d |` is one cell.
 */
function cellsOf(line: string): string[] {
  return line
    .slice(1, -1)
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim());
}

/** Cells of plain tables show no marks. */
export const tableRule: BlockRule = (text, at, { lines }, { context }) => {
  if (!isTableLine(text) || !/^\|?\s*:?-{3}/.test((lines[at + 1] ?? "").trim())) return null;
  const rows: string[][] = [];
  let next = at;
  for (; next < lines.length; next++) {
    const line = (lines[next] ?? "").trim();
    if (!isTableLine(line)) break;
    const cells = cellsOf(line);
    if (!cells.every(isSeparatorCell)) rows.push(cells.map(plainNotionText));
  }
  const width = rows.reduce((widest, row) => Math.max(widest, row.length), 0);
  // Short rows are filled up with empty cells, so that all are as wide as the widest.
  for (const row of rows) while (row.length < width) row.push("");
  return {
    blocks: [{ id: context.newImportId("table"), type: "table", rows, headerRow: true }],
    next,
  };
};
