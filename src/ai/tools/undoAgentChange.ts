import { isSameList, mergeIdList } from "../../model/merge/mergeLists.ts";
import { changedPageIds, copyPageMap } from "../../model/pageMap.ts";
import type { TrashEntry, Workspace } from "../../model/records.ts";
import type { AppliedChange } from "./appliedChange.ts";

interface Touched {
  pageIds: readonly string[];
  /** The top-level pages are others, or in another order. */
  hasOtherRoots: boolean;
  /** What went to the trash, and what came out of it. */
  thrown: ReadonlySet<TrashEntry>;
  returned: readonly TrashEntry[];
}

const known = new WeakMap<AppliedChange, Touched>();

function touchedBy(change: AppliedChange): Touched {
  const found = known.get(change);
  if (found) return found;
  const { before, after } = change;
  const [had, has] = [new Set(before.trash), new Set(after.trash)];
  const touched = {
    pageIds: changedPageIds(before.pages, after.pages),
    hasOtherRoots: !isSameList(before.rootPageIds, after.rootPageIds),
    thrown: new Set(after.trash.filter((entry) => !had.has(entry))),
    returned: before.trash.filter((entry) => !has.has(entry)),
  };
  known.set(change, touched);
  return touched;
}

/** Whether nobody has touched since what a change of the agent touched. Cheap enough to ask at every letter. */
export function canUndoChange(change: AppliedChange, current: Workspace): boolean {
  const { after } = change;
  const { pageIds, hasOtherRoots, thrown } = touchedBy(change);
  return (
    pageIds.every((id) => current.pages[id] === after.pages[id]) &&
    (!hasOtherRoots || isSameList(current.rootPageIds, after.rootPageIds)) &&
    (thrown.size === 0 || current.trash.filter((entry) => thrown.has(entry)).length === thrown.size)
  );
}

/** The workspace without one change of the agent; null when somebody went on from there. */
export function undoAgentChange(change: AppliedChange, current: Workspace): Workspace | null {
  if (!canUndoChange(change, current)) return null;
  const { before } = change;
  const { pageIds, hasOtherRoots, thrown, returned } = touchedBy(change);
  if (pageIds.length === 0 && !hasOtherRoots) return current;
  const pages = copyPageMap(current.pages);
  for (const id of pageIds) {
    const page = before.pages[id];
    if (page) pages[id] = page;
    else delete pages[id];
  }
  // A page in the trash is no favourite any more, and one that was never made cannot be one.
  const made = new Set(pageIds.filter((id) => !before.pages[id]));
  const withReturned = (list: "favorites" | "recents") =>
    mergeIdList(change.after[list], current[list], before[list]).filter((id) => !made.has(id));
  const trash = [...returned, ...current.trash.filter((entry) => !thrown.has(entry))];
  return {
    ...current,
    pages,
    rootPageIds: hasOtherRoots ? before.rootPageIds : current.rootPageIds,
    favorites: withReturned("favorites"),
    recents: withReturned("recents"),
    trash: trash.sort((a, b) => b.trashedAt - a.trashedAt),
  };
}
