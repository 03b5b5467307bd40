import { mapShared } from "../mapShared.ts";
import type { Page, TrashEntry } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { later, mergeBlock, mergeBlockLists, mergeComments, plainText } from "./mergeBlocks.ts";
import { mergeFields } from "./mergeFields.ts";
import { keepLocal, mergeKeyedLists } from "./mergeLists.ts";
import { joinMovedBlocks } from "./movedBlocks.ts";
import { joinMovedWords } from "./movedWords.ts";
import { hasSameShape, placesIn } from "./places.ts";
import { mayHaveMovedWords } from "./textFlows.ts";

export function mergePage(base: Page | undefined, local: Page, remote: Page): Page {
  return mergeFields<Page>(base, local, remote, {
    title: plainText,
    blocks: (base = [], local, remote) => {
      const merged = mergeBlockLists(base, local, remote);
      const isInPlace = hasSameShape(base, local) && hasSameShape(base, remote);
      if (isInPlace && !mayHaveMovedWords(base, local, remote)) return merged;
      const versions = { base: placesIn(base), local: placesIn(local), remote: placesIn(remote) };
      return joinMovedWords(joinMovedBlocks(merged, versions, mergeBlock), versions);
    },
    comments: mergeComments,
    updatedAt: later,
  });
}

/** The order of the top-level pages. The trash stood there, too, before each page in it was a document of its own. */
export interface WorkspaceMeta {
  rootPageIds: string[];
  trash: TrashEntry[];
}

/** Both sides threw the same page away: each copy may hold words that the other never saw. */
function joinTrashEntries(local: TrashEntry, remote: TrashEntry): TrashEntry {
  const joinPages = (here: Page[], there: Page[]) => {
    const others = new Map(there.map((page) => [page.id, page]));
    const joined = mapShared(here, (page) => {
      const other = others.get(page.id);
      others.delete(page.id);
      return other ? mergePage(undefined, page, other) : page;
    });
    return others.size > 0 ? [...joined, ...others.values()] : joined;
  };
  const page = mergePage(undefined, local.page, remote.page);
  const descendants = joinPages(local.descendants, remote.descendants);
  const isLocal = page === local.page && descendants === local.descendants;
  return isLocal ? local : { ...local, page, descendants };
}

export function mergeTrash(base: TrashEntry[], local: TrashEntry[], remote: TrashEntry[]): TrashEntry[] {
  const merge = (own: TrashEntry[]) =>
    mergeKeyedLists(base, own, remote, (entry) => entry.page.id, keepLocal);
  if (local === remote || local === base || remote === base) return merge(local);
  const index = (entries: TrashEntry[]) => new Map(entries.map((entry) => [entry.page.id, entry]));
  const [before, there] = [index(base), index(remote)];
  return merge(
    mapShared(local, (entry) => {
      const other = there.get(entry.page.id);
      if (!other || deepEqual(entry, other)) return entry;
      const old = before.get(entry.page.id);
      return old && (deepEqual(entry, old) || deepEqual(other, old)) ? entry : joinTrashEntries(entry, other);
    }),
  );
}
