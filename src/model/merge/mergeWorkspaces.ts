import { copyPageMap, type PageMap } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import type { Page, TrashEntry } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergePage, mergeWorkspaceMeta, type WorkspaceMeta } from "./mergePages.ts";
import { MovedBlocks } from "./movedAcrossPages.ts";
import { PairedRelations } from "./pairedRelations.ts";

/** What a full load from the server brings. */
export interface WorkspaceLoad extends WorkspaceMeta {
  pages: PageMap;
  /** Ids of pages that were deleted there. */
  deleted?: readonly string[];
  empty?: boolean;
}

/** What a document holds; null when the page was deleted. */
export type DocumentContent = Page | WorkspaceMeta | null;

/**
 * What a sender, which may be gone by now, knew of a document, and what it sent since then without hearing
 * an answer.
 */
export interface PushTrace {
  sender: string;
  /** The latest version on the server that it knew. */
  version: number;
  sent: [push: number, content: DocumentContent][];
  /** What it held when it kept this: whatever it sent later holds that, too. */
  kept?: DocumentContent;
}

/**
 * A change that has not reached the server, as far as is known, with what it was made against. A trace
 * without `kept` is of the sender whose change this is.
 */
export type SyncDraft = (
  | { meta: WorkspaceMeta; base: WorkspaceMeta }
  | { page: Page; base: Page | null }
  | { deleted: string; base: Page | null }
) & { traces?: PushTrace[] };

/**
 * Pages that live although somebody put them into the trash, because an edit won against the deletion:
 * their entries go, and their sub-pages are back with them. `bases` holds such pages as they were before
 * both sides changed them; what was written before the deletion, and stands only in the trashed copy,
 * joins those.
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
  const isBack = ({ page }: TrashEntry) => joined[page.id] !== undefined;
  for (const entry of trash) {
    for (const copy of [entry.page, ...entry.descendants]) {
      const live = joined[copy.id];
      if (live && bases.has(copy.id)) {
        const merged = mergePage(bases.get(copy.id) ?? undefined, live, copy);
        if (!deepEqual(merged, live)) put(merged);
      } else if (!live && isBack(entry)) {
        // Nothing else would keep them.
        put(copy);
      }
    }
  }
  return { pages: joined, trash: trash.some(isBack) ? trash.filter((entry) => !isBack(entry)) : trash };
}

/** Replays unsent changes onto what was just loaded. */
export function applyDrafts<Load extends WorkspaceLoad>(load: Load, drafts: readonly SyncDraft[]): Load {
  const replayed = copyPageMap(load.pages);
  let meta: WorkspaceMeta = { rootPageIds: load.rootPageIds, trash: load.trash };
  /** Pages that live by a decision made here, as they were before. */
  const bases = new Map<string, Page | null>();
  const returned = new Set<string>();
  const moved = new MovedBlocks();
  const paired = new PairedRelations();

  for (const draft of drafts) {
    if ("meta" in draft) {
      meta = mergeWorkspaceMeta(draft.base, draft.meta, meta);
    } else if ("deleted" in draft) {
      const current = replayed[draft.deleted];
      if (current && deepEqual(current, draft.base)) delete replayed[draft.deleted];
      else if (current) {
        bases.set(draft.deleted, draft.base);
        returned.add(draft.deleted);
      }
    } else {
      const { page } = draft;
      const current = replayed[page.id];
      const merged = current ? mergePage(draft.base ?? undefined, page, current) : page;
      replayed[page.id] = current && deepEqual(merged, current) ? current : merged;
      moved.note(draft.base, page, current, merged);
      paired.note(draft.base, page, current, merged);
      bases.set(page.id, draft.base);
    }
  }

  const { pages, trash } = rejoinTrashedPages(paired.follow(moved.follow(replayed)), meta.trash, bases);
  const placed = new Set([...meta.rootPageIds, ...trash.map((entry) => entry.page.id)]);
  const missing = [...bases.keys()].filter((id) => {
    const page = pages[id];
    return page && page.parentId === null && !page.template && !placed.has(id);
  });
  return {
    ...load,
    pages: returned.size > 0 ? healPageLinks(pages, returned) : pages,
    rootPageIds: missing.length > 0 ? [...meta.rootPageIds, ...missing] : meta.rootPageIds,
    trash,
  };
}
