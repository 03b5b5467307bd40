import type { FormulaValue } from "../../../formula/formulaValue.ts";
import type { Column, DatabaseBlock, FilterRule, Row, SortRule } from "../../../model/records.ts";
import { foldedText } from "../../../model/searchFolding.ts";
import { valueLabel } from "../cells/valueLabel.ts";
import type { DatabaseCells } from "../computing/databaseCells.ts";
import { filterTest } from "./matchFilter.ts";
import { sortRows } from "./sorting.ts";

/** The rules whose property still exists: only these are shown and applied. */
export function applicableFilters({ columns, filters = [] }: DatabaseBlock): FilterRule[] {
  return filters.filter((rule) => columns.some(({ id }) => id === rule.columnId));
}

const wordsOf = (search: string) => foldedText(search.trim());

function searchRows(cells: DatabaseCells, rows: readonly Row[], search: string): readonly Row[] {
  const wanted = wordsOf(search);
  if (wanted === "") return rows;
  const holds = (value: FormulaValue) => foldedText(valueLabel(value)).includes(wanted);
  return rows.filter(
    (row) =>
      cells.preparedText(row)?.includes(wanted) ??
      cells.block.columns.some((column) => holds(cells.valueOf(row, column))),
  );
}

function filterRows(cells: DatabaseCells, rows: readonly Row[]): readonly Row[] {
  const tests = applicableFilters(cells.block).flatMap((rule) => {
    const column = cells.block.columns.find(({ id }) => id === rule.columnId);
    return column ? [{ column, passes: filterTest(rule) }] : [];
  });
  if (tests.length === 0) return rows;
  return rows.filter((row) => tests.every(({ column, passes }) => passes(cells.valueOf(row, column))));
}

function findRows(cells: DatabaseCells, search: string): readonly Row[] {
  const { block } = cells;
  const rows = filterRows(cells, searchRows(cells, block.rows, search));
  return block.sort ? orderRows(cells, rows, block.sort) : rows;
}

interface KnownOrder {
  /** What was sorted, and how. */
  rows: readonly Row[];
  surroundings: string;
  direction: SortRule["direction"];
  order: readonly Row[];
}

/**
 * For each database the orders that it had last, by their properties: an edit moves few rows, so sorting begins
 * from there.
 */
const lastOrders = new WeakMap<readonly Column[], Map<string, KnownOrder>>();

function orderRows(cells: DatabaseCells, rows: readonly Row[], { columnId, direction }: SortRule) {
  const { block, surroundings } = cells;
  const property = block.columns.find(({ id }) => id === columnId);
  if (!property) return rows;
  const orders = lastOrders.get(block.columns) ?? new Map<string, KnownOrder>();
  const last = orders.get(columnId);
  if (last?.rows === rows && last.surroundings === surroundings && last.direction === direction) {
    return last.order;
  }
  const order = sortRows(rows, property, direction, (row) => cells.valueOf(row, property), last?.order);
  lastOrders.set(block.columns, orders.set(columnId, { rows, surroundings, direction, order }));
  return order;
}

/** Finds the order of a property that rows are likely to be sorted by soon, unless there is one to begin from. */
export function sortAhead(cells: DatabaseCells, columnId: string): void {
  const { columns, rows } = cells.block;
  if (!lastOrders.get(columns)?.has(columnId)) orderRows(cells, rows, { columnId, direction: "asc" });
}

const lastAnswers = new WeakMap<DatabaseCells, { search: string; rows: readonly Row[] }>();

/** The rows that a view shows, in their order: found by the search, passing all rules, sorted. */
export function shownRows(cells: DatabaseCells, search = ""): readonly Row[] {
  const known = lastAnswers.get(cells);
  if (known?.search === search) return known.rows;
  // Every letter more leaves some of the rows that were found before, in their order.
  const isNarrower = known && known.search.trim() !== "" && wordsOf(search).includes(wordsOf(known.search));
  const rows = isNarrower ? searchRows(cells, known.rows, search) : findRows(cells, search);
  lastAnswers.set(cells, { search, rows });
  return rows;
}
