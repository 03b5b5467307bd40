import { copyPageMap, type PageMap } from "../pageMap.ts";
import type { Page, TrashEntry, Workspace } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergeIdList } from "./mergeLists.ts";
import { mergePage, mergeTrash } from "./mergePages.ts";
import { MovedBlocks } from "./movedAcrossPages.ts";
import { PairedRelations } from "./pairedRelations.ts";
import { ChangingPages, documentsIn, withTrashed } from "./trashedPages.ts";

interface Change<Value> {
  before: Value;
  after: Value;
}

export { keepOutOfLost, keepWritten } from "./lostHomes.ts";

/** What turned one workspace into the next, without the workspaces themselves. */
export interface WorkspaceChange {
  pages: (Change<Page | undefined> & { id: string })[];
  rootPageIds: Change<string[]>;
  trash: Change<TrashEntry[]>;
}

export function changeBetween(before: Workspace, after: Workspace): WorkspaceChange {
  const pages: WorkspaceChange["pages"] = [];
  if (before.pages !== after.pages) {
    for (const id in after.pages) {
      if (after.pages[id] !== before.pages[id]) {
        pages.push({ id, before: before.pages[id], after: after.pages[id] });
      }
    }
    for (const id in before.pages) {
      if (!after.pages[id]) pages.push({ id, before: before.pages[id], after: undefined });
    }
  }
  return {
    pages,
    rootPageIds: { before: before.rootPageIds, after: after.rootPageIds },
    trash: { before: before.trash ?? [], after: after.trash ?? [] },
  };
}

/** Two changes in a row as one; null when something else changed the same lists between them. */
export function joinChanges(first: WorkspaceChange, second: WorkspaceChange): WorkspaceChange | null {
  const follows = <Value>(a: Change<Value>, b: Change<Value>) => a.after === b.before || b.before === b.after;
  if (!follows(first.rootPageIds, second.rootPageIds) || !follows(first.trash, second.trash)) return null;
  const join = <Value>(a: Change<Value>, b: Change<Value>) =>
    b.before === b.after ? a : { before: a.before, after: b.after };
  const pages = [...first.pages];
  for (const entry of second.pages) {
    const index = pages.findIndex(({ id, after }) => id === entry.id && after === entry.before);
    const earlier = pages[index];
    if (earlier) pages[index] = { ...earlier, after: entry.after };
    else pages.push(entry);
  }
  return {
    pages,
    rootPageIds: join(first.rootPageIds, second.rootPageIds),
    trash: join(first.trash, second.trash),
  };
}

/** A page that came back out of the trash was changed there, not made: where the target has it, too, both are one. */
function fromTrash<Entry extends Change<Page | undefined> & { id: string }>(
  entry: Entry,
  trash: TrashEntry[],
): Entry {
  const before = !entry.before && entry.after && documentsIn(trash).get(entry.id);
  return before ? { ...entry, before: withTrashed(before, undefined) } : entry;
}

/** The pages of a target that lacks them in which the changes wrote, and did more than to make them or let them go. */
export function writtenOutside(target: Workspace, changes: readonly WorkspaceChange[]): string[] {
  const isWritten = ({ id, before, after }: WorkspaceChange["pages"][number]) =>
    !target.pages[id] &&
    before &&
    after &&
    !deepEqual({ ...before, updatedAt: 0 }, { ...after, updatedAt: 0 });
  return changes.flatMap(({ pages }) => pages.filter(isWritten).map(({ id }) => id));
}

function replayPage(
  mine: Page | undefined,
  { before, after }: Change<Page | undefined>,
  isStep: boolean,
): Page | undefined {
  // What others deleted, undo leaves in the trash.
  if (mine === before || (isStep && before && !after)) return after;
  // A page that the target lacks, or changed on its own while the change made or deleted it, stays so.
  if (!mine || !before || !after) return mine;
  return isStep ? mergePage(before, after, mine) : mergePage(before, mine, after);
}

function replayRootOrder(mine: string[], { before, after }: Change<string[]>): string[] {
  if (mine === before) return after;
  return before === after ? mine : mergeIdList(before, mine, after);
}

/**
 * What one side brought back lives, although the other threw it away once more. What it wrote before that joins the
 * page.
 */
function withoutLiveInTrash(
  pages: PageMap,
  trash: TrashEntry[],
  changes: readonly WorkspaceChange[],
): Pick<ChangingPages, "pages" | "trash"> {
  const changing = new ChangingPages(pages, trash);
  for (const [id, copy] of documentsIn(trash)) {
    const live = pages[id];
    if (!live) continue;
    const known = changes.flatMap((change) => documentsIn(change.trash.before).get(id) ?? []).at(-1);
    changing.put(id, mergePage(known && withTrashed(known, undefined), live, withTrashed(copy, undefined)));
  }
  changing.rejoinFamilies();
  return changing;
}

/**
 * Replays changes onto a workspace that does not know them. The same workspace when they change nothing in it;
 * the map of pages is copied once, however many changes there are. Where both have another value, that of the
 * target stays, but for a step of undo: there somebody has replaced since what it would turn back.
 */
export function replayChanges(
  target: Workspace,
  changes: readonly WorkspaceChange[],
  isStep = false,
): Workspace {
  let { pages, rootPageIds } = target;
  let trash = target.trash ?? [];
  const moved = new MovedBlocks();
  const paired = new PairedRelations();
  for (const change of changes) {
    for (const made of change.pages) {
      const mine = pages[made.id];
      const entry = mine ? fromTrash(made, change.trash.before) : made;
      const page = replayPage(mine, entry, isStep);
      moved.note(entry.before, mine, entry.after, page);
      paired.note(entry.before, mine, entry.after, page);
      if (page === mine) continue;
      if (pages === target.pages) pages = copyPageMap(pages);
      if (page) pages[entry.id] = page;
      else delete pages[entry.id];
    }
    rootPageIds = replayRootOrder(rootPageIds, change.rootPageIds);
    const { before, after } = change.trash;
    if (before !== after) trash = mergeTrash(before, trash, after);
  }
  ({ pages, trash } = withoutLiveInTrash(paired.follow(moved.follow(pages)), trash, changes));
  const isSame =
    pages === target.pages && rootPageIds === target.rootPageIds && trash === (target.trash ?? trash);
  return isSame ? target : { ...target, pages, rootPageIds, trash };
}

/** Replays the change from one workspace to the next onto a third one. */
export function rebaseWorkspace(target: Workspace, before: Workspace, after: Workspace): Workspace {
  return replayChanges(target, [changeBetween(before, after)]);
}
