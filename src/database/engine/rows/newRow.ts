import { applyRowTemplate, isEmptyCell, nextRowNumberOf } from "../../../model/blocks/databases.ts";
import { defaultRowCells } from "../../../model/constructors.ts";
import { formatLocalDay } from "../../../model/dateValues.ts";
import { newId } from "../../../model/ids.ts";
import type { DatabaseBlock, Row } from "../../../model/records.ts";
import type { Signature } from "./stampRow.ts";

/** Who adds a row, and when; now, unless it says so. */
export type RowMaking = Partial<Signature>;

/** The template that new rows begin with, unless the person picks another. */
export function defaultTemplateOf({ templates, defaultTemplateId }: DatabaseBlock): Row | null {
  return templates?.find(({ id }) => id === defaultTemplateId) ?? null;
}

/** A row to be added to the database, made from a template if there is one. */
export function newRow(
  database: DatabaseBlock,
  cells?: Row["cells"],
  template: Row | null = null,
  { userId, now = Date.now() }: RowMaking = {},
): Row {
  const row: Row = {
    id: newId("row"),
    cells: defaultRowCells(database, cells),
    createdAt: now,
    updatedAt: now,
    ...(userId !== undefined && { createdBy: userId }),
    number: nextRowNumberOf(database),
  };
  if (!template) return row;
  const filled = applyRowTemplate(database, row, template, formatLocalDay(new Date(now)), userId);
  // What was asked for stays, also where a new row would say the same: it was the first column of a board.
  const asked = Object.entries(cells ?? {}).filter(([, cell]) => !isEmptyCell(cell));
  return { ...filled, cells: { ...filled.cells, ...Object.fromEntries(asked) } };
}

/** Puts a new row at the end or at an index, and keeps its number from being given again. */
export function insertRow(database: DatabaseBlock, row: Row, index = database.rows.length): DatabaseBlock {
  const nextRowNumber = (row.number ?? nextRowNumberOf(database)) + 1;
  return { ...database, rows: database.rows.toSpliced(index, 0, row), nextRowNumber };
}

/** Puts a new row right below another, or first when that is gone. */
export function insertRowBelow(database: DatabaseBlock, row: Row, aboveId: string): DatabaseBlock {
  return insertRow(database, row, database.rows.findIndex(({ id }) => id === aboveId) + 1);
}
