import type { Row } from "../../model/records.ts";

/** The rows as they stood when somebody began to write in one of them. */
export interface HeldRows {
  /** The row that is being written. */
  rowId: string;
  /** All rows of the database at that time. */
  rows: readonly Row[];
  shown: readonly Row[];
}

/**
 * The rows as they are now, in the places that they had: while somebody writes in a row it neither moves
 * away nor leaves the screen, whatever the sort and the filters say. `arrange` gives the order that they
 * would have otherwise; it is asked only when rows came, went or moved meanwhile.
 */
export function keepPlaces(
  { rowId, rows, shown }: HeldRows,
  now: readonly Row[],
  arrange: () => readonly Row[],
): readonly Row[] {
  if (now === rows) return shown;
  if (now.length === rows.length && now.every((row, index) => row.id === rows[index]?.id)) {
    const changed = new Map<Row, Row>();
    for (const [index, row] of rows.entries()) if (now[index] !== row) changed.set(row, now[index] as Row);
    return shown.map((row) => changed.get(row) ?? row);
  }
  const byId = new Map(now.map((row) => [row.id, row]));
  const before = new Set(rows.map(({ id }) => id));
  // Whoever carries a row to another place wants to see it there.
  const isReordered = now.length === rows.length && now.every(({ id }) => before.has(id));
  const reordered = isReordered ? arrange() : [];
  if (reordered.some(({ id }) => id === rowId)) return reordered;
  return [...shown.flatMap(({ id }) => byId.get(id) ?? []), ...arrange().filter(({ id }) => !before.has(id))];
}
