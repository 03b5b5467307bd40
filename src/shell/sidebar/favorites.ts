import { findDatabaseBlock, rowAsPage } from "../../model/blocks/databases.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { isPasswordLocked, parseRowPageId } from "../../model/pageRules.ts";
import type { Page, Workspace } from "../../model/records.ts";

/** A page or a row of a database among the favourites. */
export interface Favorite {
  id: string;
  title: string;
  icon: string;
}

/** Where each database was found last: looking there first saves a walk through all pages. */
const lastHolders = new Map<string, string>();

function pageWithDatabase(pages: PageMap, databaseId: string): Page | undefined {
  const holds = (page: Page | undefined) => page && findDatabaseBlock(page.blocks, databaseId) !== null;
  const last = pages[lastHolders.get(databaseId) ?? ""];
  const found = holds(last) ? last : Object.values(pages).find(holds);
  if (found) lastHolders.set(databaseId, found.id);
  return found;
}

function favoriteRow(pages: PageMap, id: string): Favorite[] {
  const place = parseRowPageId(id);
  const holder = place && pageWithDatabase(pages, place.databaseId);
  if (!place || !holder || isPasswordLocked(pages, holder)) return [];
  const row = rowAsPage(holder, place.databaseId, place.rowId);
  return row ? [{ id, title: row.title, icon: row.icon }] : [];
}

/** The favourites in the person's order, without those that are gone or locked away. */
export function favoritesOf({ favorites, pages }: Pick<Workspace, "favorites" | "pages">): Favorite[] {
  return favorites.flatMap((id) => {
    const page = pages[id];
    return page ? [{ id, title: page.title, icon: page.icon }] : favoriteRow(pages, id);
  });
}

export function areSameFavorites(before: readonly Favorite[], after: readonly Favorite[]): boolean {
  return (
    before.length === after.length &&
    before.every((one, index) => {
      const other = after[index];
      return one.id === other?.id && one.title === other.title && one.icon === other.icon;
    })
  );
}
