import { type InlineNode, inlineNodesText, parseInlineMarks } from "../../../model/text/inlineMarks.ts";

/** Rows of cells. Edits share the rows that stay as they are, so that those are not drawn again. */
export type Cells = string[][];

export interface CellPlace {
  row: number;
  column: number;
}

export function tableWidth(rows: Cells): number {
  return rows.reduce((width, row) => Math.max(width, row.length), 1);
}

/** A row of a given width; records made elsewhere may have shorter ones. */
function fullRow(row: readonly string[], width: number): string[] {
  return Array.from({ length: width }, (_cell, column) => row[column] ?? "");
}

export function setCell(rows: Cells, { row, column }: CellPlace, text: string): Cells {
  const cells = rows[row];
  if (!cells) return rows;
  return rows.with(row, fullRow(cells, Math.max(cells.length, column + 1)).with(column, text));
}

/** Lays copied cells over the table from a place on; it grows to hold them. */
export function layCells(rows: Cells, { row, column }: CellPlace, pasted: Cells): Cells {
  const width = Math.max(tableWidth(rows), column + tableWidth(pasted));
  return Array.from({ length: Math.max(rows.length, row + pasted.length) }, (_row, at) => {
    const old = rows[at] ?? [];
    const cells = pasted[at - row];
    if (!cells) return old.length === width ? old : fullRow(old, width);
    return fullRow(old, width).toSpliced(column, cells.length, ...cells);
  });
}

export function addRow(rows: Cells): Cells {
  return [...rows, fullRow([], tableWidth(rows))];
}

export function addColumn(rows: Cells): Cells {
  const width = tableWidth(rows);
  return rows.map((row) => [...fullRow(row, width), ""]);
}

/** A table keeps its last row. */
export function deleteRow(rows: Cells, at: number): Cells {
  return rows.length > 1 ? rows.toSpliced(at, 1) : rows;
}

/** A table keeps its last column. */
export function deleteColumn(rows: Cells, at: number): Cells {
  return tableWidth(rows) > 1 ? rows.map((row) => row.toSpliced(at, 1)) : rows;
}

interface CellKey {
  key: string;
  shiftKey: boolean;
  /** The selection in the text of the cell, and the length of the text. */
  start: number;
  end: number;
  length: number;
}

/**
 * Where a key leads from a cell; a row beyond the last one is to be added, unless an arrow leads out of the
 * table there. Undefined leaves the key to the text, null uses it up.
 */
export function cellAfterKey(rows: Cells, from: CellPlace, press: CellKey): CellPlace | null | undefined {
  const { row, column } = from;
  const lastColumn = tableWidth(rows) - 1;
  switch (press.key) {
    case "Tab":
      if (!press.shiftKey)
        return column < lastColumn ? { row, column: column + 1 } : { row: row + 1, column: 0 };
      if (column > 0) return { row, column: column - 1 };
      return row > 0 ? { row: row - 1, column: lastColumn } : null;
    case "Enter":
      return press.shiftKey ? undefined : { row: row + 1, column };
    case "ArrowUp":
      return press.end === 0 ? { row: row - 1, column } : undefined;
    case "ArrowDown":
      return press.end === press.length ? { row: row + 1, column } : undefined;
    default:
      return undefined;
  }
}

export interface CellRun {
  text: string;
  href?: string;
}

function runsOf(nodes: readonly InlineNode[]): CellRun[] {
  return nodes.flatMap((node): CellRun[] => {
    if (node.kind === "link") return [{ text: inlineNodesText(node.children), href: node.href }];
    return node.kind === "text" ? [{ text: node.text }] : runsOf(node.children);
  });
}

/** A cell's text as it reads, with its links; null when it has none and is shown as it is written. */
export function linkedCellText(text: string): CellRun[] | null {
  if (!text.includes("](")) return null;
  const runs = runsOf(parseInlineMarks(text));
  return runs.some((run) => run.href) ? runs : null;
}
