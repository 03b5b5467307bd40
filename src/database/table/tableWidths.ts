import type { Column } from "../../model/records.ts";

/** Pixels. */
const defaultColumnWidth = 160;
const minColumnWidth = 90;
const maxColumnWidth = 720;
/** The controls of a row stand before its first cell. */
export const rowGutterWidth = 78;
const addColumnWidth = 130;
/** What stays free beside frozen columns: the others are read there. */
const leastRoomBeside = 120;

export const columnWidth = (column: Column): number => column.width ?? defaultColumnWidth;

const sumOf = (columns: readonly Column[]) =>
  columns.reduce((width, column) => width + columnWidth(column), 0);

/** The width of a table whose columns take so many pixels together. */
const tableWidthFor = (columnsWidth: number): string =>
  `max(100%, ${rowGutterWidth + columnsWidth + addColumnWidth}px)`;

export const tableWidth = (columns: readonly Column[]): string => tableWidthFor(sumOf(columns));

/**
 * How far from the start of the table each frozen property stays while the rest scrolls sideways. Freezing
 * a property freezes every one before it, as many as the place of the table has room for.
 */
export function frozenOffsets(
  columns: readonly Column[],
  frozenColumnId: string | undefined,
  room = Number.POSITIVE_INFINITY,
): number[] {
  const last = columns.findIndex(({ id }) => id === frozenColumnId);
  const ends = columns
    .slice(0, last + 1)
    .map((_, index) => rowGutterWidth + sumOf(columns.slice(0, index + 1)));
  const fitting = ends.filter((end) => end + leastRoomBeside <= room);
  return fitting.map((end, index) => end - columnWidth(columns[index] as Column));
}

/** The width that a drag gives a column, and the width of its table then. */
export function resizedWidths(
  columns: readonly Column[],
  resized: Column,
  moved: number,
): { column: number; table: string } {
  const wanted = columnWidth(resized) + Math.round(moved);
  const column = Math.min(maxColumnWidth, Math.max(minColumnWidth, wanted));
  const others = sumOf(columns.filter(({ id }) => id !== resized.id));
  return { column, table: tableWidthFor(others + column) };
}
