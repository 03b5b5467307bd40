import { defaultRowCells } from "../constructors.ts";
import { titleText } from "../databaseIndex.ts";
import { formatLocalDay } from "../dateValues.ts";
import { mapShared } from "../mapShared.ts";
import { deepEqual } from "../merge/deepEqual.ts";
import { rowLookOf, withoutLook } from "../pageLook.ts";
import { isEditableColumn } from "../pageRules.ts";
import type { Block, CellValue, DatabaseBlock, Page, Row } from "../records.ts";
import { innerLists, mapInnerLists } from "./blockWalk.ts";
import { cloneBlocks } from "./cloneBlock.ts";

const isDatabase = (databaseId: string) => (block: Block) =>
  block.type === "database" && block.id === databaseId;

/*
 * A database is sought at each edit of a cell. What stands beside it is looked at before anything inside,
 * so that the rows of long databases are gone through only for one on the page of a row.
 */

/** A database anywhere in a block tree, the pages of rows included. */
export function findDatabaseBlock(blocks: readonly Block[], databaseId: string): DatabaseBlock | null {
  const here = blocks.find(isDatabase(databaseId));
  if (here) return here as DatabaseBlock;
  for (const block of blocks) {
    for (const list of innerLists(block)) {
      const found = findDatabaseBlock(list, databaseId);
      if (found) return found;
    }
  }
  return null;
}

/** Replaces a database wherever it lies; everything beside the way to it stays the same object. */
export function updateDatabaseBlock(
  blocks: Block[],
  databaseId: string,
  replace: (database: DatabaseBlock) => DatabaseBlock,
): Block[] {
  const here = blocks.findIndex(isDatabase(databaseId));
  if (here === -1) {
    return mapShared(blocks, (block) =>
      mapInnerLists(block, (list) => updateDatabaseBlock(list, databaseId, replace)),
    );
  }
  const database = blocks[here] as DatabaseBlock;
  const next = replace(database);
  return next === database ? blocks : blocks.with(here, next);
}

/** The number of the next row: none is given twice, also when rows came from elsewhere meanwhile. */
export function nextRowNumberOf({ rows, nextRowNumber = 0 }: DatabaseBlock): number {
  const highest = rows.reduce((number, row, index) => Math.max(number, row.number ?? index + 1), 0);
  return Math.max(nextRowNumber, highest + 1);
}

export const isEmptyCell = (value: CellValue | undefined) =>
  value === undefined || value === null || value === "" || (Array.isArray(value) && value.length === 0);

/** A cell of a row template as a new row gets it: "@today" and "@me" become the day and the person. */
export function resolveTemplateValue(
  value: CellValue | undefined,
  today: string,
  userId: string,
): CellValue | undefined {
  if (value === "@today") return today;
  if (!Array.isArray(value)) return value;
  if (!value.includes("@me")) return [...value];
  return [
    ...new Set(value.map((entry) => (entry === "@me" ? userId : entry)).filter((entry) => entry !== "")),
  ];
}

/** Fills a row from a template: cells that still hold nothing of their own, its look and its page. */
export function applyRowTemplate(
  database: DatabaseBlock,
  row: Row,
  template: Row,
  today = formatLocalDay(new Date()),
  userId = "",
): Row {
  const defaults = defaultRowCells(database);
  const cells = { ...row.cells };
  for (const column of database.columns) {
    const offered = template.cells[column.id];
    if (offered === undefined || !isEditableColumn(column)) continue;
    const current = cells[column.id];
    if (isEmptyCell(current) || deepEqual(current, defaults[column.id])) {
      cells[column.id] = resolveTemplateValue(offered, today, userId);
    }
  }
  const icon = row.icon || template.icon;
  const blocks = template.blocks
    ? cloneBlocks(template.blocks, { from: template.id, to: row.id })
    : row.blocks;
  const { cover, coverPosition } = row;
  return {
    ...withoutLook(row),
    // The cover is the row's own affair.
    ...rowLookOf({ ...template, cover, coverPosition }),
    cells,
    ...(icon && { icon }),
    ...(blocks && { blocks }),
  };
}

/** A row shown as a page, under the id of the page that holds it. */
export function rowAsPage(page: Page, databaseId: string, rowId: string): Page | null {
  const database = findDatabaseBlock(page.blocks, databaseId);
  const row = database?.rows.find((candidate) => candidate.id === rowId);
  if (!database || !row) return null;
  return {
    ...withoutLook(page),
    ...rowLookOf(row),
    title: titleText(database, row),
    icon: row.icon ?? "",
    blocks: row.blocks ?? [],
    updatedAt: row.updatedAt ?? page.updatedAt,
  };
}
