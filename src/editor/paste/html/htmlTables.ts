import { isHiddenElement } from "./elements.ts";
import { cellText } from "./inlineText.ts";

export interface HtmlTable {
  /** All rows are equally long. */
  rows: string[][];
  headerRow: boolean;
}

const widestCell = 12;
/** A table of more would hold up the page each time it is drawn. */
const mostCells = 20_000;

function spanOf(cell: Element, name: "colspan" | "rowspan"): number {
  return Math.max(Math.trunc(Number(cell.getAttribute(name))) || 1, 1);
}

/** The rows of a table itself, without those of tables in its cells. */
export function rowsOf(table: HTMLTableElement): HTMLTableRowElement[] {
  return [...table.rows].filter((row) => !isHiddenElement(row));
}

export const cellsOf = (row: HTMLTableRowElement): HTMLTableCellElement[] =>
  [...row.cells].filter((cell) => !isHiddenElement(cell));

/**
 * The texts of a table, each in the column where it is seen; cells that reach further leave empty ones.
 * Null for tables that are too large to be shown.
 */
export function parseHtmlTable(table: HTMLTableElement): HtmlTable | null {
  const rowElements = rowsOf(table);
  const widest = mostCells / rowElements.length;
  /** For each column, how many more rows a cell from above reaches into. */
  const reaching: number[] = [];
  const rows: string[][] = [];
  for (const row of rowElements) {
    const texts: string[] = [];
    const skipReached = () => {
      for (let left = reaching[texts.length]; left; left = reaching[texts.length]) {
        reaching[texts.length] = left - 1;
        texts.push("");
      }
    };
    for (const cell of cellsOf(row)) {
      skipReached();
      if (texts.length >= widest) return null;
      const text = cellText(cell);
      const rowsBelow = spanOf(cell, "rowspan") - 1;
      for (let column = 0; column < Math.min(spanOf(cell, "colspan"), widestCell); column++) {
        reaching[texts.length] = rowsBelow;
        texts.push(column === 0 ? text : "");
      }
    }
    skipReached();
    for (let column = texts.length; column < reaching.length; column++) {
      reaching[column] = Math.max((reaching[column] ?? 0) - 1, 0);
    }
    rows.push(texts);
  }

  const width = rows.reduce((most, row) => Math.max(most, row.length), 1);
  const [first] = rowElements;
  return {
    rows: rows.map((row) => [...row, ...Array.from({ length: width - row.length }, () => "")]),
    headerRow:
      first !== undefined &&
      (first.closest("thead") !== null || cellsOf(first).every((cell) => cell.tagName === "TH")),
  };
}

/** The rows of a table as lines of text. */
export const tabbedLines = (table: HTMLTableElement): string[] =>
  rowsOf(table).map((row) => cellsOf(row).map(cellText).join("\t"));
