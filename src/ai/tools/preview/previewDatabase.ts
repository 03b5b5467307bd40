import { isDerivedProperty } from "../../../database/engine/properties/propertyTypes.ts";
import { type DatabaseIndex, rowTitle } from "../../../model/databaseIndex.ts";
import { isRowPageEmpty } from "../../../model/pageRules.ts";
import type { DatabaseBlock, Row } from "../../../model/records.ts";
import { withAddresses } from "./changedRecords.ts";
import type { DatabasePreview } from "./pagePreview.ts";
import { previewCell } from "./previewCell.ts";

const mostSampleRows = 4;

/** What a change does to a database; `before` is absent for one that it makes. */
export function previewDatabase(
  before: DatabaseBlock | undefined,
  after: DatabaseBlock,
  databases: DatabaseIndex,
): DatabasePreview {
  const { columns, rows } = after;
  const oldRows = new Map(before?.rows.map((row) => [row.id, row]));
  const oldColumns = new Map(before?.columns.map((column) => [column.id, column]));
  const ids = new Set(rows.map(({ id }) => id));
  const deleted = before?.rows.filter(({ id }) => !ids.has(id)) ?? [];
  const tabs = new Set(after.views?.map(({ id }) => id));
  const titlesOf = (list: readonly Row[]) => list.map((row) => rowTitle(before ?? after, row));
  const textsOf = (row: Row) => columns.map((column) => previewCell(column, row.cells[column.id], databases));

  const changedCells = (row: Row) => {
    const old = oldRows.get(row.id);
    if (!old || old === row) return [];
    return columns.flatMap((column) => {
      if (isDerivedProperty(column) || old.cells[column.id] === row.cells[column.id]) return [];
      const [from, to] = [old, row].map(({ cells }) => previewCell(column, cells[column.id], databases));
      return from === to ? [] : [{ name: column.name, from: from ?? "", to: to ?? "" }];
    });
  };
  const addedRow = (row: Row) => {
    // Web addresses may come without "https://" there.
    const links = columns.flatMap(({ id, type }) => (type === "url" && row.cells[id]) || []);
    return withAddresses([rowTitle(after, row), ...links].join(" "), [row.cells, row.blocks]);
  };
  return {
    title: after.title || "Untitled",
    isNew: !before,
    columns: columns.map(({ id, name, type }) => ({
      name,
      type,
      isNew: before !== undefined && !oldColumns.has(id),
    })),
    sample: before ? [] : rows.slice(0, mostSampleRows).map(textsOf),
    rowCount: rows.length,
    added: before ? rows.filter(({ id }) => !oldRows.has(id)).map(addedRow) : [],
    deleted: titlesOf(deleted),
    deletedPages: titlesOf(deleted.filter((row) => !isRowPageEmpty(row))),
    retyped: columns.flatMap(({ id, name, type }) => {
      const from = oldColumns.get(id)?.type ?? type;
      return from === type ? [] : [{ name, from, to: type }];
    }),
    removedTabs: before?.views?.filter(({ id }) => !tabs.has(id)).map(({ name }) => name) ?? [],
    changed: rows.flatMap((row) => {
      const cells = changedCells(row);
      return cells.length > 0 ? [{ title: rowTitle(after, row), cells }] : [];
    }),
  };
}

/** Whether a card has anything to say of the database. */
export const showsChange = ({ isNew, columns, ...lists }: DatabasePreview): boolean =>
  isNew ||
  columns.some((column) => column.isNew) ||
  [lists.added, lists.deleted, lists.changed, lists.retyped, lists.removedTabs].some(
    (list) => list.length > 0,
  );
