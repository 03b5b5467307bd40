import { localize } from "../../i18n/localize.ts";
import { cloneBlock } from "../blocks/cloneBlock.ts";
import { hasSameSignature } from "../blocks/signature.ts";
import { createPageRecord } from "../constructors.ts";
import { newId } from "../ids.ts";
import { createBlock } from "../kinds/textKinds.ts";
import { withPage } from "../pageMap.ts";
import { linkedPageIds } from "../pageRules.ts";
import { childPages } from "../pageTree.ts";
import type { Page, Workspace } from "../records.ts";
import { withRecent } from "./recents.ts";
import { moveToTrash, restoreFromTrash } from "./trash.ts";

/** Adds pages that were just made; the first one becomes the latest opened, and a root when it has no parent. */
export function addPages(workspace: Workspace, pages: readonly Page[], rootIndex?: number): Workspace {
  const [main] = pages;
  if (!main) return workspace;
  const isRoot = main.parentId === null && !main.template;
  const at = rootIndex ?? workspace.rootPageIds.length;
  const added: Workspace = {
    ...workspace,
    pages: { ...workspace.pages, ...Object.fromEntries(pages.map((page) => [page.id, page])) },
    rootPageIds: isRoot ? workspace.rootPageIds.toSpliced(at, 0, main.id) : workspace.rootPageIds,
  };
  return withRecent(added, main.id);
}

export function newPage(parentId: string | null = null, title = ""): Page {
  return createPageRecord(title, "", parentId, [createBlock()]);
}

/** Replaces a page's content; the one place where a change of a page gets its time. */
export function storePage(workspace: Workspace, page: Page, now = Date.now()): Workspace {
  return withPage(workspace, { ...page, updatedAt: now });
}

/** Whether two states of a page differ only in text and values: such edits join one undo step. */
export function isTextChange(before: Page, after: Page): boolean {
  return hasSameSignature(before, after);
}

/**
 * Stores what the page view reports. Sub-pages whose links were removed from the page go to the trash;
 * a link that comes back, by pasting what was cut, brings its page back.
 */
export function updatePage(workspace: Workspace, page: Page, now = Date.now()): [Workspace, trashed: Page[]] {
  const before = workspace.pages[page.id];
  const stored = storePage(workspace, page, now);
  if (!before || before.blocks === page.blocks || isTextChange(before, page)) {
    return [stored, []];
  }
  const [wasLinked, isLinked] = [linkedPageIds(before.blocks), linkedPageIds(page.blocks)];
  const trashed = (childPages(workspace.pages).get(page.id) ?? []).filter(
    (child) => wasLinked.has(child.id) && !isLinked.has(child.id),
  );
  const returning = workspace.trash.filter(
    (entry) => isLinked.has(entry.page.id) && !wasLinked.has(entry.page.id),
  );
  const withReturned = returning.reduce(
    (current, entry) => restoreFromTrash(current, entry.page.id, page.id),
    stored,
  );
  return [trashed.reduce((current, child) => moveToTrash(current, child.id, now), withReturned), trashed];
}

export function renamePage(workspace: Workspace, pageId: string, title: string, now = Date.now()): Workspace {
  const page = workspace.pages[pageId];
  const name = title.trim() || localize("Untitled");
  return page && page.title !== name ? storePage(workspace, { ...page, title: name }, now) : workspace;
}

/** Takes page ids and the ids of rows shown as pages. */
export function toggleFavorite(workspace: Workspace, id: string): Workspace {
  const favorites = workspace.favorites.includes(id)
    ? workspace.favorites.filter((favorite) => favorite !== id)
    : [...workspace.favorites, id];
  return { ...workspace, favorites };
}

/** A copy right behind the page, without its sub-pages. It is no daily note: the day stays the original's. */
export function duplicatePage(
  workspace: Workspace,
  pageId: string,
  now = Date.now(),
): [Workspace, Page | null] {
  const page = workspace.pages[pageId];
  if (!page) return [workspace, null];
  const { dailyDate: _day, ...rest } = structuredClone(page);
  const copy: Page = {
    ...rest,
    id: newId("page"),
    title: localize("{0} copy").replace("{0}", () => page.title || localize("Untitled")),
    createdAt: now,
    updatedAt: now,
    blocks: page.blocks.map(cloneBlock),
  };
  const index = workspace.rootPageIds.indexOf(pageId);
  return [addPages(workspace, [copy], index === -1 ? undefined : index + 1), copy];
}
