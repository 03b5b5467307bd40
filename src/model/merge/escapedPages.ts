import type { PageMap } from "../pageMap.ts";
import { isPasswordLocked } from "../pageRules.ts";
import type { DocumentPage } from "./trashedPages.ts";

/** What one side did to places and locks since both were in step: each page as it was, and as it became. */
export type PlaceChanges = Map<string, { was: DocumentPage; is: DocumentPage }>;

const isGone = ({ trashed }: DocumentPage) => trashed !== undefined && trashed.with === undefined;
/** Whether a page went elsewhere, or into the trash, and not along with the one above it. */
export const hasLeft = (was: DocumentPage, is: DocumentPage) =>
  was.parentId !== is.parentId || (isGone(is) && !was.trashed);
const isLockedNow = (was: DocumentPage, is: DocumentPage) =>
  is.passwordLocked === true && !was.passwordLocked;

export function notePlace(
  changes: PlaceChanges,
  before: DocumentPage | null | undefined,
  after: DocumentPage | null | undefined,
): void {
  const was = (after && changes.get(after.id)?.was) ?? before;
  if (was && after && (hasLeft(was, after) || isLockedNow(was, after)))
    changes.set(after.id, { was, is: after });
}

/**
 * Pages that one side took away from below a page which the other side locked at the same time. On one device they
 * would have taken the lock along (`keepPasswordLock`).
 */
export function* escapedPages(
  pages: PageMap,
  stateOf: (id: string) => DocumentPage | null,
  here: PlaceChanges,
  there: PlaceChanges,
): Generator<DocumentPage> {
  for (const [movers, lockers] of [
    [here, there],
    [there, here],
  ] as const) {
    const before = (id: string | null) =>
      id === null ? null : (movers.get(id)?.was ?? lockers.get(id)?.was ?? stateOf(id));
    for (const [id, { was, is }] of movers) {
      const page = hasLeft(was, is) ? stateOf(id) : null;
      if (!page || (page.trashed ? page.passwordLocked : isPasswordLocked(pages, page))) continue;
      const seen = new Set([id]);
      for (let above = before(was.parentId); above && !seen.has(above.id); above = before(above.parentId)) {
        seen.add(above.id);
        const lock = lockers.get(above.id);
        if (!lock || !isLockedNow(lock.was, lock.is)) continue;
        yield page;
        break;
      }
    }
  }
}
