import { copyPageMap, type PageMap } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, TrashEntry, Workspace } from "../records.ts";
import { isUntouchedStarterPage } from "../starter/starterPages.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergePage, mergeWorkspaceMeta, type WorkspaceMeta } from "./mergePages.ts";

/** What a full load from the server brings. */
export interface WorkspaceLoad extends WorkspaceMeta {
  pages: PageMap;
  /** Ids of pages that were deleted there. */
  deleted?: readonly string[];
  empty?: boolean;
}

/** A change that has not reached the server, with what it was made against. */
export type SyncDraft =
  | { meta: WorkspaceMeta; base: WorkspaceMeta }
  | { page: Page; base: Page | null }
  | { deleted: string; base: Page | null };

/** Drops trash entries of pages that live: an old copy must not wait there to overwrite them. */
export function withoutLivePages(trash: TrashEntry[], pages: PageMap): TrashEntry[] {
  const kept = trash.filter((entry) => !pages[entry.page.id]);
  return kept.length === trash.length ? trash : kept;
}

/**
 * Pages that live although somebody put them into the trash. What was written before that moment may
 * stand only in the trashed copy: it joins the live page, and the entry goes. `bases` are the pages as
 * they were before one side deleted and the other edited them.
 */
export function rejoinTrashedPages(
  pages: PageMap,
  trash: TrashEntry[],
  bases: ReadonlyMap<string, Page | null>,
): { pages: PageMap; trash: TrashEntry[] } {
  let joined = pages;
  const put = (page: Page) => {
    if (joined === pages) joined = copyPageMap(pages);
    joined[page.id] = page;
  };
  for (const { page, descendants } of trash) {
    const isBack = joined[page.id] !== undefined;
    for (const copy of [page, ...descendants]) {
      const live = joined[copy.id];
      if (live && (copy === page || bases.has(copy.id))) {
        const merged = mergePage(bases.get(copy.id) ?? undefined, live, copy);
        if (!deepEqual(merged, live)) put(merged);
      } else if (!live && isBack) {
        // A page that is back has its sub-pages again: nothing else would keep them.
        put(copy);
      }
    }
  }
  return { pages: joined, trash: withoutLivePages(trash, joined) };
}

/** Replays unsent changes onto what was just loaded. */
export function applyDrafts<Load extends WorkspaceLoad>(load: Load, drafts: readonly SyncDraft[]): Load {
  const replayed = copyPageMap(load.pages);
  let meta: WorkspaceMeta = { rootPageIds: load.rootPageIds, trash: load.trash };
  const drafted: string[] = [];
  const returned = new Map<string, Page | null>();

  for (const draft of drafts) {
    if ("meta" in draft) {
      meta = mergeWorkspaceMeta(draft.base, draft.meta, meta);
    } else if ("deleted" in draft) {
      const current = replayed[draft.deleted];
      if (current && deepEqual(current, draft.base)) delete replayed[draft.deleted];
      else if (current) returned.set(draft.deleted, draft.base);
    } else {
      const { page } = draft;
      const current = replayed[page.id];
      const merged = current ? mergePage(draft.base ?? undefined, page, current) : page;
      replayed[page.id] = current && deepEqual(merged, current) ? current : merged;
      drafted.push(page.id);
    }
  }

  const { pages, trash } = rejoinTrashedPages(replayed, meta.trash, returned);
  const placed = new Set([...meta.rootPageIds, ...trash.map((entry) => entry.page.id)]);
  const missing = [...new Set([...drafted, ...returned.keys()])].filter((id) => {
    const page = pages[id];
    return page && page.parentId === null && !page.template && !placed.has(id);
  });
  return {
    ...load,
    pages: returned.size > 0 ? healPageLinks(pages, new Set(returned.keys())) : pages,
    rootPageIds: missing.length > 0 ? [...meta.rootPageIds, ...missing] : meta.rootPageIds,
    trash,
  };
}

const isNewer = (page: Page, other: Page) => (page.updatedAt ?? 0) > (other.updatedAt ?? 0);

/** Joins this device's notes with the person's cloud copy when the two meet for the first time. */
export function mergeLocalIntoCloud(device: Workspace, cloud: WorkspaceLoad): Workspace {
  const deleted = new Set(cloud.deleted);
  const cloudIsEmpty = Object.keys(cloud.pages).length === 0;
  const pages = copyPageMap(cloud.pages);
  for (const page of Object.values(device.pages)) {
    const there = cloud.pages[page.id];
    if (deleted.has(page.id)) continue;
    // Starter pages have the same ids everywhere. One that nobody wrote in says nothing.
    if (!cloudIsEmpty && isUntouchedStarterPage(device, page)) continue;
    if (!there) pages[page.id] = page;
    else if (!deepEqual(page, there) && isNewer(page, there))
      pages[page.id] = mergePage(undefined, page, there);
  }

  const rootPageIds = [...new Set([...cloud.rootPageIds, ...device.rootPageIds])].filter(
    (id) => pages[id]?.parentId === null,
  );
  const entries = new Map<string, TrashEntry>();
  for (const entry of [...cloud.trash, ...(device.trash ?? [])]) {
    if (!entries.has(entry.page.id)) entries.set(entry.page.id, entry);
  }
  return { ...device, pages, rootPageIds, trash: withoutLivePages([...entries.values()], pages) };
}
