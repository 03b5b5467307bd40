import { createColumn } from "../../model/constructors.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import type { Column, ColumnType, DatabaseBlock, Row } from "../../model/records.ts";

/** A property whose id is its name in small letters. */
export function property(name: string, type: ColumnType, settings: Partial<Column> = {}): Column {
  return createColumn(name, type, { id: name.toLowerCase(), ...settings });
}

/** A row by its id; a cell that is not named is missing. */
export const row = (id: string, cells: Row["cells"] = {}, rest: Partial<Row> = {}): Row => ({
  id,
  cells,
  ...rest,
});

export function database(
  id: string,
  columns: Column[],
  rows: Row[],
  rest: Partial<DatabaseBlock> = {},
): DatabaseBlock {
  return { id, type: "database", title: id, view: "table", columns, rows, ...rest };
}

/** An index of databases that each stand on a page of their own. */
export function indexOf(...databases: DatabaseBlock[]) {
  const pages = databases.map((block) => {
    const id = `page_${block.id}`;
    return { id, parentId: null, title: id, icon: "", blocks: [block], createdAt: 0, updatedAt: 0 };
  });
  return indexDatabases(Object.fromEntries(pages.map((page) => [page.id, page])));
}

export const cellsOf = (block: DatabaseBlock, propertyId: string) =>
  block.rows.map(({ cells }) => cells[propertyId]);
