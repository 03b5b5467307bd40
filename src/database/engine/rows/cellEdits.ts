import { buttonSettableTypes } from "../../../model/kinds/propertyKinds.ts";
import { mapShared } from "../../../model/mapShared.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { isTagType } from "../properties/propertyTypes.ts";
import { addOptions } from "../properties/tagOptions.ts";
import type { Region } from "../reading/region.ts";
import { readActionValue } from "./actionValue.ts";
import { type Signature, stampRow } from "./stampRow.ts";

const sameItems = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

/** Whether a cell that holds `a` would be the same with `b` in it. */
const isSameCell = (a: CellValue | undefined, b: CellValue | undefined) =>
  a === b || (Array.isArray(a) && Array.isArray(b) && sameItems(a, b));

/** New values for cells: by row, then by property. */
export type CellChanges = ReadonlyMap<string, Row["cells"]>;

/** Writes cells; rows that hold the values already stay as they are, and unstamped. */
export function writeCells(database: DatabaseBlock, changes: CellChanges, by: Signature): DatabaseBlock {
  const rows = mapShared(database.rows, (row) => {
    const cells = changes.get(row.id);
    const differs =
      cells && Object.keys(cells).some((columnId) => !isSameCell(row.cells[columnId], cells[columnId]));
    return differs ? stampRow({ ...row, cells: { ...row.cells, ...cells } }, by) : row;
  });
  return rows === database.rows ? database : { ...database, rows };
}

/** Sets one property of the rows that are wanted from a text, as buttons do; one that does not fit changes nothing. */
export function setInRows(
  database: DatabaseBlock,
  columnId: string,
  { text, region }: { text: string; region: Region },
  isWanted: (row: Row) => boolean,
  by: Signature,
): DatabaseBlock {
  const column = database.columns.find(({ id }) => id === columnId);
  // It may have become a property since whose cells no text can be written into, such as links to rows.
  if (!column || !buttonSettableTypes.includes(column.type)) return database;
  const value = readActionValue(column, text, region);
  if (value === undefined) return database;
  const rows = mapShared(database.rows, (row) =>
    isWanted(row) ? stampRow({ ...row, cells: { ...row.cells, [columnId]: value } }, by) : row,
  );
  return rows === database.rows ? database : { ...database, rows };
}

/** Takes the value of a property out of every row. */
export function clearValues(database: DatabaseBlock, columnId: string, by: Signature): DatabaseBlock {
  const rows = mapShared(database.rows, (row) => {
    if (!Object.hasOwn(row.cells, columnId)) return row;
    const { [columnId]: _value, ...cells } = row.cells;
    return stampRow({ ...row, cells }, by);
  });
  return rows === database.rows ? database : { ...database, rows };
}

/** Every tag that the changes bring becomes an option of its property. */
export function addTagsOf(database: DatabaseBlock, changes: CellChanges): DatabaseBlock {
  const tagsOf = ({ id }: Column) =>
    [...changes.values()].flatMap((cells) => {
      const value = cells[id];
      return value === undefined || value === null ? [] : Array.isArray(value) ? value : [String(value)];
    });
  const columns = database.columns.map((column) =>
    isTagType(column.type) ? addOptions(column, tagsOf(column)) : column,
  );
  return columns.some((column, index) => column !== database.columns[index])
    ? { ...database, columns }
    : database;
}

/** Adds one option to one property. */
export function addOptionTo(database: DatabaseBlock, columnId: string, option: string): DatabaseBlock {
  const index = database.columns.findIndex(({ id }) => id === columnId);
  const column = database.columns[index];
  const next = column && addOptions(column, [option]);
  return next && next !== column ? { ...database, columns: database.columns.with(index, next) } : database;
}
