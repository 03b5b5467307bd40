import { changedPages, pageIn } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, TrashEntry, Workspace } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { followTypes } from "./followProperties.ts";
import { mergeDocument } from "./mergeDocument.ts";
import { mergeIdList } from "./mergeLists.ts";
import { mergePage } from "./mergePages.ts";
import { MovedBlocks } from "./movedAcrossPages.ts";
import { PairedRelations } from "./pairedRelations.ts";
import { renumberRows } from "./renumberRows.ts";
import { sharedPage } from "./sharedParts.ts";
import { ChangingPages, type DocumentPage, documentsIn, livePages, withTrashed } from "./trashedPages.ts";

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
  const pages = changedPages(before, after).map((id) => ({
    id,
    before: pageIn(before, id),
    after: pageIn(after, id),
  }));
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

/** The pages that a change touched, live or in the trash; null where there was none. */
function* changedDocuments(change: WorkspaceChange): Generator<Change<DocumentPage | null> & { id: string }> {
  const { before, after } = change.trash;
  const [was, is] = [documentsIn(before), documentsIn(after)];
  const live = new Set(change.pages.map(({ id }) => id));
  // Where the person wrote between two changes of others, a page stands here twice.
  for (const { id, ...page } of change.pages) {
    yield { id, before: page.before ?? was.get(id) ?? null, after: page.after ?? is.get(id) ?? null };
  }
  if (was === is) return;
  for (const id of new Set([...was.keys(), ...is.keys()])) {
    const [old, now] = [was.get(id) ?? null, is.get(id) ?? null];
    if (old !== now && !live.has(id)) yield { id, before: old, after: now };
  }
}

/**
 * The pages that a target lacks among the live ones, or at all when they are in the trash, in which the changes wrote:
 * they did more than to make them or let them go.
 */
export function writtenOutside(target: Workspace, changes: readonly WorkspaceChange[]): string[] {
  const trash = documentsIn(target.trash);
  const textOf = (page: DocumentPage) => ({ ...withTrashed(page, undefined), updatedAt: 0 });
  return changes.flatMap((change) =>
    Array.from(changedDocuments(change)).flatMap(({ id, before, after }) => {
      const isThere = target.pages[id] || (after?.trashed && trash.has(id));
      return !isThere && before && after && !deepEqual(textOf(before), textOf(after)) ? id : [];
    }),
  );
}

/** A page of a step of undo, after others changed it: there they replaced what the step would turn back. */
function replayOnStep(
  before: DocumentPage | null,
  mine: DocumentPage | null,
  after: DocumentPage | null,
): DocumentPage | null {
  // They brought back what was gone for good in between.
  if (!before) return mine && after && mergePage(sharedPage(mine, after), after, mine);
  // What others deleted, undo leaves in the trash, and what they brought back it leaves alone.
  const isMoved = !before.trashed !== !after?.trashed;
  if (!after || (isMoved && (after.trashed || !mine))) return after;
  if (!mine) return mine;
  const merged = renumberRows(mergePage(...followTypes(before, after, mine)), after);
  return withTrashed(merged, isMoved ? undefined : mine.trashed);
}

function replayRootOrder(mine: string[], { before, after }: Change<string[]>): string[] {
  if (mine === before) return after;
  return before === after ? mine : mergeIdList(before, mine, after);
}

/**
 * Replays changes onto a workspace that does not know them. The same workspace when they change nothing in it. Where
 * both have another value, that of the target stays, but for a step of undo. Whoever wrote in a page or brought it back
 * wins against whoever threw it away.
 */
export function replayChanges(
  target: Workspace,
  changes: readonly WorkspaceChange[],
  isStep = false,
): Workspace {
  const changing = new ChangingPages(target.pages, target.trash ?? noTrash);
  let { rootPageIds } = target;
  const moved = new MovedBlocks();
  const paired = new PairedRelations();
  const returned = new Set<string>();
  const replay = isStep ? replayOnStep : mergeDocument;
  for (const change of changes) {
    for (const { id, before, after } of changedDocuments(change)) {
      const mine = changing.get(id);
      const page = mine === before ? after : replay(before, mine, after);
      const [was, here, there, now] = livePages(before, mine, after, page);
      moved.note(was, here, there, now);
      paired.note(was, here, there, now);
      changing.put(id, page);
      if (was && now && !(here && there)) returned.add(id);
    }
    rootPageIds = replayRootOrder(rootPageIds, change.rootPageIds);
  }
  changing.pages = paired.follow(moved.follow(changing.pages));
  changing.rejoinFamilies();
  if (returned.size > 0) changing.pages = healPageLinks(changing.pages, returned);
  const { pages, trash } = changing;
  const isSame =
    pages === target.pages && rootPageIds === target.rootPageIds && trash === (target.trash ?? noTrash);
  return isSame ? target : { ...target, pages, rootPageIds, trash };
}

const noTrash: TrashEntry[] = [];

/** Replays the change from one workspace to the next onto a third one. */
export function rebaseWorkspace(target: Workspace, before: Workspace, after: Workspace): Workspace {
  return replayChanges(target, [changeBetween(before, after)]);
}
