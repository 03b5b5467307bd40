import { currentUserId } from "../../model/people.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../../model/records.ts";
import { isTagType } from "../engine/properties/propertyTypes.ts";
import { addOptions } from "../engine/properties/tagOptions.ts";

/** The row as edited now, by the person at this device. */
export function stampRow(row: Row, now = Date.now()): Row {
  const { updatedBy: _before, ...rest } = row;
  const updatedBy = currentUserId();
  return { ...rest, updatedAt: now, ...(updatedBy !== undefined && { updatedBy }) };
}

const sameItems = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

/** Whether a cell that holds `a` would be the same with `b` in it. */
const isSameCell = (a: CellValue | undefined, b: CellValue | undefined) =>
  a === b || (Array.isArray(a) && Array.isArray(b) && sameItems(a, b));

/** New values for cells: by row, then by property. */
export type CellChanges = ReadonlyMap<string, Row["cells"]>;

/** Writes cells; rows that hold the values already stay as they are, and unstamped. */
export function writeCells(database: DatabaseBlock, changes: CellChanges): DatabaseBlock {
  let isChanged = false;
  const rows = database.rows.map((row) => {
    const cells = changes.get(row.id);
    const differs =
      cells && Object.keys(cells).some((columnId) => !isSameCell(row.cells[columnId], cells[columnId]));
    if (!differs) return row;
    isChanged = true;
    return stampRow({ ...row, cells: { ...row.cells, ...cells } });
  });
  return isChanged ? { ...database, rows } : database;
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
