/** The cells of a spreadsheet's plain text. One that holds a line break or a tab stands in quotes. */
export function readTabbedCells(text: string): string[][] {
  const rows: string[][] = [[]];
  const lines = `${text.replace(/\r\n?/g, "\n").replace(/\n$/, "")}\n`;
  for (const [, cell = "", end] of lines.matchAll(/("(?:[^"]|"")*"|[^\t\n]*)([\t\n])/g)) {
    const isQuoted = /[\t\n]/.test(cell);
    rows.at(-1)?.push(isQuoted ? cell.slice(1, -1).replaceAll('""', '"') : cell);
    if (end === "\n") rows.push([]);
  }
  return rows.slice(0, -1);
}

/** The same the other way round. */
export const writeTabbedCells = (rows: readonly (readonly string[])[]): string =>
  rows
    .map((cells) =>
      cells.map((cell) => (/[\t\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell)).join("\t"),
    )
    .join("\n");

/**
 * Whether plain text is a column of a spreadsheet: each of its lines has an end, the last one too, while sentences
 * that somebody copied end with a letter.
 */
export function isColumnOfCells(text: string): boolean {
  const lines = text.split(/\r\n?|\n/);
  return lines.length > 2 && lines.at(-1) === "";
}
