import type { DatabaseView } from "../../views/databaseView.ts";

/** So many columns draw as many cards as a list does. */
const fullColumns = 10;

/**
 * Keeps what a board draws to what a device can hold, as there may be a column for each row. Above a few columns
 * each draws fewer cards, and above `columnLimit` the others come with "Load more", too.
 */
export function limitColumns(view: DatabaseView, count: number): { view: DatabaseView; columnLimit: number } {
  const columnLimit = view.rowLimit * 5;
  if (count <= fullColumns) return { view, columnLimit };
  const rowLimit = Math.ceil((view.rowLimit * fullColumns) / count);
  const loadMoreButton = (total: number) =>
    view.loadMoreButton(total > rowLimit ? total + view.rowLimit - rowLimit : total);
  return { view: { ...view, rowLimit, loadMoreButton }, columnLimit };
}
