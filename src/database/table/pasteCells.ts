import { newId } from "../../model/ids.ts";
import { cellFormOf } from "../../model/kinds/propertyKinds.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../model/records.ts";
import { readTabbedCells } from "../../model/text/tabbedCells.ts";
import { acceptCellValue } from "../engine/cells/cellValues.ts";
import { parseCellText } from "../engine/cells/parseCellText.ts";
import { isPastableProperty } from "../engine/properties/propertyTypes.ts";
import { createProperty, insertProperty } from "../engine/properties/schemaChanges.ts";
import { type Region, regionOf, regionOfColumn } from "../engine/reading/region.ts";
import { appendRows } from "../engine/rows/addRows.ts";
import { addTagsOf, writeCells } from "../engine/rows/cellEdits.ts";
import { newRow } from "../engine/rows/newRow.ts";
import { ownSignature } from "../views/ownSignature.ts";
import type { CellRange } from "./cellRange.ts";

/** Under this clipboard type a cell travels with its type, beside its text. */
export const cellClipboardType = "application/x-ruvel-cell";

/** What a clipboard offers, by type. */
export type ReadClipboard = (type: string) => string;

/** What was copied here beside its text: a cell, or the rows of a range. */
export function readCopied(read: ReadClipboard): unknown {
  try {
    return JSON.parse(read(cellClipboardType));
  } catch {
    // Unreadable data says no more than the text beside it.
    return undefined;
  }
}

/** The stored value of a copied cell. Any web page can write such data, so it must have the form of the type. */
function acceptCopied(column: Column, copied: unknown): CellValue | undefined {
  if (typeof copied !== "object" || copied === null) return undefined;
  const { type, value } = copied as { type?: unknown; value?: unknown };
  if (type !== column.type) return undefined;
  return value === "" ? parseCellText(column, "") : acceptCellValue(column, value);
}

const copiedAt = (copied: unknown, row: number, column: number): unknown => {
  const cells = Array.isArray(copied) ? copied[row] : undefined;
  return Array.isArray(cells) ? cells[column] : undefined;
};

/**
 * The cells of a range that was copied in a spreadsheet or a table; null for a single cell and for text, whose
 * lines may be anything.
 */
export function readRange(read: ReadClipboard): string[][] | null {
  const text = read("text/plain");
  if (!text.includes("\t") && !/<table\b/i.test(read("text/html"))) return null;
  const cells = readTabbedCells(text);
  return cells.flat().length > 1 ? cells : null;
}

/** The lines of a text without the blank ones at its end, which come along unseen. */
export function pasteLines(text: string): string[] {
  const lines = text.split(/\r\n?|\n/);
  return lines.slice(0, Math.max(1, lines.findLastIndex((line) => line.trim() !== "") + 1));
}

/** What a cell or lines of text change in one property, from a row on downwards. */
export function pasteInColumn(
  read: ReadClipboard,
  column: Column,
  rowIds: readonly string[],
  device?: Region,
): Map<string, CellValue> {
  const values = new Map<string, CellValue>();
  const [first] = rowIds;
  const cell = acceptCopied(column, readCopied(read));
  if (first !== undefined && cell !== undefined) return values.set(first, cell);
  const lines = pasteLines(read("text/plain"));
  const region = regionOfColumn(column, lines, device);
  for (const [index, line] of lines.entries()) {
    const rowId = rowIds[index];
    const value = rowId === undefined ? undefined : parseCellText(column, line, region);
    if (rowId !== undefined && value !== undefined) values.set(rowId, value);
  }
  return values;
}

/**
 * What a cell of a pasted table holds whose text does not fit its property. The value of the row that stood there
 * does not stay among the new ones; only people, whom no text can name, do.
 */
function unreadCell({ type }: Column, text: string): CellValue | undefined {
  return cellFormOf(type) === "person" ? undefined : text.trim();
}

/** One copied value in all of these cells that can hold it. */
export function pasteEverywhere(
  database: DatabaseBlock,
  { rowIds, columnIds }: CellRange,
  text: string,
  copied?: unknown,
): DatabaseBlock {
  const cells: Row["cells"] = {};
  for (const column of database.columns) {
    if (!columnIds.includes(column.id) || !isPastableProperty(column)) continue;
    const value = acceptCopied(column, copied) ?? parseCellText(column, text);
    if (value !== undefined) cells[column.id] = value;
  }
  const changes = new Map(rowIds.map((id) => [id, cells]));
  return writeCells(addTagsOf(database, changes), changes, ownSignature());
}

function addEmptyRows(database: DatabaseBlock, count: number): DatabaseBlock {
  if (count <= 0) return database;
  const empty = newRow(database, {}, null, ownSignature());
  const rows = Array.from({ length: count }, () => ({ ...empty, id: newId("row") }));
  return appendRows(database, rows);
}

/**
 * Lays a range of cells over the table, from one cell on. Where it reaches beyond the last row or the last
 * property, new ones hold the rest: what was copied arrives whole. `copied` are the same cells as they were
 * stored, when they come from a table of this kind.
 */
export function pasteRange(
  database: DatabaseBlock,
  range: readonly (readonly string[])[],
  rowIds: readonly string[],
  columnIds: readonly string[],
  copied?: unknown,
  device: Region = regionOf(),
): DatabaseBlock {
  const width = Math.max(...range.map((cells) => cells.length));
  let pasted = database;
  const columns = columnIds
    .slice(0, width)
    .flatMap((id) => database.columns.find((one) => one.id === id) ?? []);
  while (columns.length < width) {
    const column = createProperty(pasted, "text");
    pasted = insertProperty(pasted, column);
    columns.push(column);
  }
  pasted = addEmptyRows(pasted, range.length - rowIds.length);
  const ids = [...rowIds, ...pasted.rows.slice(database.rows.length).map(({ id }) => id)];

  const regions = columns.map((column, at) =>
    regionOfColumn(
      column,
      range.map((texts) => texts[at] ?? ""),
      device,
    ),
  );
  const changes = new Map<string, Row["cells"]>();
  for (const [index, texts] of range.entries()) {
    const cells: Row["cells"] = {};
    for (const [at, text] of texts.entries()) {
      const column = columns[at];
      if (!column || !isPastableProperty(column)) continue;
      const value =
        acceptCopied(column, copiedAt(copied, index, at)) ??
        parseCellText(column, text, regions[at]) ??
        unreadCell(column, text);
      if (value !== undefined) cells[column.id] = value;
    }
    changes.set(ids[index] as string, cells);
  }
  return writeCells(addTagsOf(pasted, changes), changes, ownSignature());
}
