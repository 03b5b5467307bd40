import { localize } from "../i18n/localize.ts";
import type { ColorName } from "./colors.ts";
import { newId } from "./ids.ts";
import type {
  Block,
  CellValue,
  Column,
  ColumnType,
  DatabaseBlock,
  DatabaseLayout,
  Page,
  Row,
} from "./records.ts";

export function createPageRecord(
  title: string,
  icon: string,
  parentId: string | null,
  blocks: Block[],
  now = Date.now(),
): Page {
  return { id: newId("page"), parentId, title, icon, blocks, createdAt: now, updatedAt: now };
}

/** One time for every starter page of a run, so that an untouched one can be told by its equal times. */
const startedAt = Date.now();

export function createFixedPage(
  id: string,
  title: string,
  icon: string,
  parentId: string | null,
  blocks: Block[],
): Page {
  return { ...createPageRecord(title, icon, parentId, blocks, startedAt), id };
}

export function createColumn(name: string, type: ColumnType, extra: Partial<Column> = {}): Column {
  return { id: newId("col"), name, type, width: type === "text" ? 200 : 160, ...extra };
}

export type OptionPair = readonly [name: string, color: ColorName];

/** A property whose cells choose among the given options. */
export function createOptionColumn(name: string, type: ColumnType, pairs: readonly OptionPair[]): Column {
  return createColumn(name, type, {
    options: pairs.map(([option]) => option),
    optionColors: Object.fromEntries(pairs),
    width: 160,
  });
}

export function statusOptions(): OptionPair[] {
  return [
    [localize("Not started"), "gray"],
    [localize("In progress"), "blue"],
    [localize("Done"), "green"],
  ];
}

export function createDatabase(
  title: string,
  columns: readonly Column[],
  view: DatabaseLayout,
  extra: Partial<DatabaseBlock> = {},
): DatabaseBlock {
  return {
    id: newId("database"),
    type: "database",
    title,
    view,
    columns: columns.map((column, index) => (index === 0 ? { ...column, width: 280 } : column)),
    rows: [],
    nextRowNumber: 1,
    ...extra,
  };
}

/** Appends a row to a database that a builder is still filling, and returns it. */
export function createRow(
  database: DatabaseBlock,
  cells: Record<string, CellValue | undefined>,
  blocks?: Block[],
  now = Date.now(),
): Row {
  const number = database.nextRowNumber ?? database.rows.length + 1;
  const row: Row = {
    id: newId("row"),
    cells,
    createdAt: now,
    updatedAt: now,
    number,
    ...(blocks && { blocks }),
  };
  database.rows.push(row);
  database.nextRowNumber = number + 1;
  return row;
}

/** The cells of a new row: every status begins at its first option. */
export function defaultRowCells(database: DatabaseBlock, cells: Row["cells"] = {}): Row["cells"] {
  const statuses = database.columns
    .filter((column) => column.type === "status" && column.options?.[0])
    .map((column) => [column.id, column.options?.[0]]);
  return { ...Object.fromEntries(statuses), ...cells };
}

/** Makes two relation properties that a builder is still filling point at each other. */
export function pairRelationColumns(
  columnA: Column,
  databaseA: DatabaseBlock,
  columnB: Column,
  databaseB: DatabaseBlock,
): void {
  Object.assign(columnA, { relationDatabaseId: databaseB.id, relationPairColumnId: columnB.id });
  Object.assign(columnB, { relationDatabaseId: databaseA.id, relationPairColumnId: columnA.id });
}

/** Relates two rows that a builder is still filling, in both directions. */
export function linkRows(rowA: Row, columnA: Column, rowB: Row, columnB: Column): void {
  rowA.cells[columnA.id] = [...asArray(rowA.cells[columnA.id]), rowB.id];
  rowB.cells[columnB.id] = [...asArray(rowB.cells[columnB.id]), rowA.id];
}

/** Cells of relations and people hold lists; anything else counts as none. */
export function asArray(value: CellValue | undefined): string[] {
  return Array.isArray(value) ? value : [];
}
