/** Whether a line stands between the title row of a table and its other rows, such as "| --- | :-: |". */
export function isTableSeparator(line: string): boolean {
  const text = line.trim();
  return text.includes("|") && /^\|?\s*:?-+:?\s*(?:\|\s*:?-+:?\s*)*\|?$/.test(text);
}

function readCell(text: string): string {
  return text
    .trim()
    .replaceAll("\\|", "|")
    .replace(/<br\s*\/?>/gi, "\n")
    .replace(/\*\*(.+?)\*\*/gs, "$1");
}

export function splitTableRow(line: string): string[] {
  return line
    .trim()
    .replace(/^\|/, "")
    .replace(/(?<!\\)\|$/, "")
    .split(/(?<!\\)\|/)
    .map(readCell);
}

/** A stored value as the text of one cell. */
export function tableCellText(value: unknown): string {
  if (value === undefined || value === null || value === false) return "";
  const text = value === true ? "✓" : Array.isArray(value) ? value.join(", ") : String(value);
  return text.replaceAll("|", "\\|").replace(/\r\n|\r|\n/g, " ");
}

export const tableLine = (cells: readonly unknown[]): string => `| ${cells.map(tableCellText).join(" | ")} |`;
