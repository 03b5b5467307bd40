import { isEmptyCell } from "../blocks/databases.ts";
import { mapShared } from "../mapShared.ts";
import { freeName } from "../properties/freeName.ts";
import type { CellValue, Column, DatabaseBlock, Row } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";

const rowsById = (rows: readonly Row[] = []) => new Map(rows.map((row) => [row.id, row]));

/** What somebody wrote into the cells of a property, by the ids of the rows. */
export function writtenCells(
  { id, type, relationPairColumnId }: Column,
  before: DatabaseBlock,
  after: DatabaseBlock,
): ReadonlyMap<string, CellValue | undefined> {
  // These links stand on the other side, too.
  if (relationPairColumnId) return new Map();
  const old = rowsById(before.rows);
  const copied = new Set(before.rows.map(({ cells }) => JSON.stringify(cells)));
  const written = after.rows.filter((row) => {
    const known = old.get(row.id);
    if (row === known || isEmptyCell(row.cells[id])) return false;
    if (known) return !deepEqual(row.cells[id], known.cells[id]);
    // Every new row has a status, which nobody chose.
    return type !== "status" && !copied.has(JSON.stringify(row.cells));
  });
  return new Map(written.map((row) => [row.id, row.cells[id]]));
}

/** Puts a property back with the cells that one side still has. */
function bringBack(database: DatabaseBlock, side: DatabaseBlock, id: string): DatabaseBlock {
  const index = side.columns.findIndex((column) => column.id === id);
  const there = database.columns.find((column) => column.id === id);
  const withCells = (rows: Row[], from: Row[] | undefined) => {
    const kept = rowsById(from);
    return mapShared(rows, (row) => {
      const cell = kept.get(row.id)?.cells[id];
      if (cell === undefined || row.cells[id] === cell) return row;
      return { ...row, cells: { ...row.cells, [id]: cell } };
    });
  };
  const { columns, templates } = database;
  const property = there ?? (side.columns[index] as Column);
  const others = columns.filter((column) => column !== there);
  // Meanwhile another may have got its name.
  const named = { ...property, name: freeName(others, property.name) };
  return {
    ...database,
    columns: there ? columns.with(columns.indexOf(there), named) : columns.toSpliced(index, 0, named),
    rows: withCells(database.rows, side.rows),
    ...(templates && { templates: withCells(templates, side.templates) }),
  };
}

/**
 * A merged database in which each property that one side deleted, while the other changed it or wrote into its
 * cells, stands with all of them.
 */
export function keepWrittenProperties(
  merged: DatabaseBlock,
  base: DatabaseBlock,
  local: DatabaseBlock,
  remote: DatabaseBlock,
): DatabaseBlock {
  if (local.columns === remote.columns) return merged;
  const has = ({ columns }: DatabaseBlock, id: string) => columns.some((column) => column.id === id);
  return base.columns.reduce((kept, column) => {
    const { id } = column;
    const side = has(local, id) ? local : remote;
    const isDeletedByOne = has(side, id) && !(has(local, id) && has(remote, id));
    // Rows need a title: one stays where each side deleted the last ones of the other.
    const isNeeded = kept.columns.length === 0;
    const isKept =
      isDeletedByOne && (isNeeded || has(merged, id) || writtenCells(column, base, side).size > 0);
    return isKept ? bringBack(kept, side, id) : kept;
  }, merged);
}
