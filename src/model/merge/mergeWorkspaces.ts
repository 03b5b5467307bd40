import type { PageMap } from "../pageMap.ts";
import { healPageLinks } from "../pageRules.ts";
import { keepPasswordLock } from "../pageTree.ts";
import { deepEqual } from "./deepEqual.ts";
import { hasLeft } from "./escapedPages.ts";
import { mergeDocument } from "./mergeDocument.ts";
import { mergeIdList } from "./mergeLists.ts";
import type { WorkspaceMeta } from "./mergePages.ts";
import { MovedBlocks } from "./movedAcrossPages.ts";
import { PairedRelations } from "./pairedRelations.ts";
import { ChangingPages, type DocumentPage, livePages } from "./trashedPages.ts";

/** What a full load from the server brings. */
export interface WorkspaceLoad extends WorkspaceMeta {
  pages: PageMap;
  /** Ids of pages that were deleted there. */
  deleted?: readonly string[];
  empty?: boolean;
}

/** What a document holds; null when the page is gone for good. */
export type DocumentContent = DocumentPage | WorkspaceMeta | null;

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
  | { page: DocumentPage; base: DocumentPage | null }
  | { deleted: string; base: DocumentPage | null }
) & { traces?: PushTrace[] };

/** Replays unsent changes onto what was just loaded. */
export function applyDrafts<Load extends WorkspaceLoad>(load: Load, drafts: readonly SyncDraft[]): Load {
  const changing = new ChangingPages(load.pages, load.trash);
  let { rootPageIds } = load;
  const replayed = new Set<string>();
  /** Pages that an edit keeps although somebody deleted them. */
  const returned = new Set<string>();
  const moved = new MovedBlocks();
  const paired = new PairedRelations();
  for (const draft of drafts) {
    if ("meta" in draft) {
      rootPageIds = mergeIdList(draft.base.rootPageIds, draft.meta.rootPageIds, rootPageIds);
      continue;
    }
    const { base } = draft;
    const [id, page] = "page" in draft ? [draft.page.id, draft.page] : [draft.deleted, null];
    const current = changing.get(id);
    const merged = mergeDocument(base, page, current);
    changing.put(id, current && deepEqual(merged, current) ? current : merged);
    const [before, here, there, now] = livePages(base, page, current, merged);
    moved.note(before, here, there, now);
    paired.note(before, here, there, now);
    const [was, is] = [draft.base, changing.get(id)];
    // Who moved it did not know of a lock that its parent has now: otherwise it would have taken that along.
    if (was && is && page && hasLeft(was, page))
      changing.put(id, keepPasswordLock(load.pages, was, is.trashed ? {} : changing.pages, is));
    replayed.add(id);
    if (before && now && !(here && there)) returned.add(id);
  }

  changing.pages = paired.follow(moved.follow(changing.pages));
  changing.rejoinFamilies();
  const { pages, trash } = changing;
  const placed = new Set(rootPageIds);
  const missing = [...replayed].filter((id) => {
    const page = pages[id];
    return page && page.parentId === null && !page.template && !placed.has(id);
  });
  return {
    ...load,
    pages: returned.size > 0 ? healPageLinks(pages, returned) : pages,
    rootPageIds: missing.length > 0 ? [...rootPageIds, ...missing] : rootPageIds,
    trash,
  };
}
