import type { DatabaseView } from "./databaseView.ts";

/** So many groups draw as many rows as a list does. */
const fullGroups = 10;

export interface GroupedView {
  /** Draws fewer rows in each of many groups. */
  view: DatabaseView;
  /** How many groups to draw; the others come with "Load more", too. */
  groupLimit: number;
}

/** Keeps what is drawn of many groups to what a window can hold: there may be as many groups as rows. */
export function limitGroups(view: DatabaseView, groupCount: number): GroupedView {
  const groupLimit = view.rowLimit * 5;
  if (groupCount <= fullGroups) return { view, groupLimit };
  const rowLimit = Math.ceil((view.rowLimit * fullGroups) / groupCount);
  const loadMoreButton = (total: number) =>
    view.loadMoreButton(total > rowLimit ? total + view.rowLimit - rowLimit : total);
  return { view: { ...view, rowLimit, loadMoreButton }, groupLimit };
}
