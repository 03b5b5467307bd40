import { mapShared } from "../../model/mapShared.ts";
import type { Column, DatabaseBlock } from "../../model/records.ts";
import { isBlankValue } from "../engine/cells/isBlankValue.ts";
import { stampRow } from "../views/cellEdits.ts";
import type { DatabaseView } from "../views/databaseView.ts";

/** The first value of a property among the rows shown: it tells what the property computes. */
export function sampleValue(view: DatabaseView, column: Column) {
  const row = view.filteredRows.find((candidate) => !isBlankValue(view.valueOf(candidate, column)));
  return row ? view.valueOf(row, column) : null;
}

/** The database with one setting of its own; without a value the setting is left out. */
export function withSetting<Name extends "sort" | "groupColumnId" | "frozenColumnId">(
  database: DatabaseBlock,
  name: Name,
  value: DatabaseBlock[Name],
): DatabaseBlock {
  const { [name]: _before, ...rest } = database;
  return value === undefined ? (rest as DatabaseBlock) : { ...database, [name]: value };
}

/** Empties a property in every row. */
export function clearValues(database: DatabaseBlock, columnId: string): DatabaseBlock {
  const rows = mapShared(database.rows, (row) => {
    if (!Object.hasOwn(row.cells, columnId)) return row;
    const { [columnId]: _value, ...cells } = row.cells;
    return stampRow({ ...row, cells });
  });
  return rows === database.rows ? database : { ...database, rows };
}
