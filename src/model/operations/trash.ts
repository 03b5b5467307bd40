import { withEntries } from "../changedEntries.ts";
import { keepPasswordLock, withDescendants } from "../pageTree.ts";
import type { Page, TrashEntry, Workspace } from "../records.ts";

/** What went to the trash together with a page. */
export const findInTrash = ({ trash }: Workspace, pageId: string): TrashEntry | undefined =>
  trash.find(({ page, descendants }) => page.id === pageId || descendants.some(({ id }) => id === pageId));

/** Moves a page with everything below it into the trash. */
export function moveToTrash(workspace: Workspace, pageId: string, now = Date.now()): Workspace {
  const [page, ...descendants] = withDescendants(workspace.pages, pageId);
  if (!page) return workspace;
  const gone = new Set([page.id, ...descendants.map((child) => child.id)]);

  const pages = withEntries(
    workspace.pages,
    Array.from(gone, (id) => [id]),
  );

  // A merge can bring a page back that still waits here. Its old entry gives way, but sub-pages that
  // only the old entry holds move into the new one.
  const [older, trash] = [true, false].map((isOlder) =>
    workspace.trash.filter((entry) => gone.has(entry.page.id) === isOlder),
  ) as [TrashEntry[], TrashEntry[]];
  const rescued = older
    .flatMap((entry) => entry.descendants)
    .filter((child) => !gone.has(child.id) && !pages[child.id]);

  const stays = (id: string) => !gone.has(id);
  const entry: TrashEntry = {
    // The locked page above it may be gone when this one comes back.
    page: keepPasswordLock(workspace.pages, page, {}, page),
    descendants: [...descendants, ...new Map(rescued.map((child) => [child.id, child])).values()],
    rootIndex: Math.max(0, workspace.rootPageIds.indexOf(page.id)),
    trashedAt: now,
  };
  return {
    ...workspace,
    pages,
    rootPageIds: workspace.rootPageIds.filter(stays),
    favorites: workspace.favorites.filter(stays),
    recents: workspace.recents.filter(stays),
    trash: [entry, ...trash],
  };
}

/** Brings a page and its sub-pages back, to the top level when its parent is gone. */
export function restoreFromTrash(
  workspace: Workspace,
  pageId: string,
  parentId?: string,
  now = Date.now(),
): Workspace {
  const entry = workspace.trash.find((candidate) => candidate.page.id === pageId);
  if (!entry) return workspace;
  const wantedParent = parentId ?? entry.page.parentId;
  const hasParent = wantedParent !== null && workspace.pages[wantedParent] !== undefined;
  // A page that lives again may hold newer words than its copy here.
  const found = workspace.pages[pageId] ?? entry.page;
  const page: Page = { ...found, parentId: hasParent ? wantedParent : null };

  const changes = entry.descendants.map((child): [string, Page] => {
    const living = workspace.pages[child.id];
    // Whoever threw a large tree away may still be deleting it page by page: only a change stops that.
    const time = Math.max(now, (living?.updatedAt ?? 0) + 1);
    return [child.id, living ? { ...living, updatedAt: time } : child];
  });
  const restored = withEntries(workspace.pages, [...changes, [pageId, page]]);
  const locked = keepPasswordLock(workspace.pages, found, restored, page);
  const pages = locked === page ? restored : withEntries(restored, [[pageId, locked]]);

  const isTopLevel = page.parentId === null && !page.template;
  const rest = workspace.rootPageIds.filter((id) => id !== page.id);
  return {
    ...workspace,
    pages,
    rootPageIds: isTopLevel ? rest.toSpliced(Math.min(entry.rootIndex, rest.length), 0, page.id) : rest,
    trash: workspace.trash.filter((candidate) => candidate !== entry),
  };
}

export function deleteForever(workspace: Workspace, pageId: string): Workspace {
  const trash = workspace.trash.filter((entry) => entry.page.id !== pageId);
  return trash.length === workspace.trash.length ? workspace : { ...workspace, trash };
}

export function emptyTrash(workspace: Workspace): Workspace {
  return workspace.trash.length === 0 ? workspace : { ...workspace, trash: [] };
}
