import type { Column, DatabaseBlock } from "../../model/records.ts";
import { isBlankValue } from "../engine/cells/isBlankValue.ts";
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
