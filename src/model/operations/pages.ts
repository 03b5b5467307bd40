import { localize } from "../../i18n/localize.ts";
import { cloneBlocks } from "../blocks/cloneBlock.ts";
import { withEntries } from "../changedEntries.ts";
import { createPageRecord } from "../constructors.ts";
import { newId } from "../ids.ts";
import { createBlock } from "../kinds/textKinds.ts";
import type { Page, Time, Workspace } from "../records.ts";
import { changePage } from "./changePages.ts";
import { withRecent } from "./recents.ts";

/** Adds pages that were just made; the first one becomes the latest opened, and a root when it has no parent. */
export function addPages(workspace: Workspace, pages: readonly Page[], rootIndex?: number): Workspace {
  const [main] = pages;
  if (!main) return workspace;
  const isRoot = main.parentId === null && !main.template;
  const at = rootIndex ?? workspace.rootPageIds.length;
  const added: Workspace = {
    ...workspace,
    pages: withEntries(
      workspace.pages,
      pages.map((page) => [page.id, page]),
    ),
    rootPageIds: isRoot ? workspace.rootPageIds.toSpliced(at, 0, main.id) : workspace.rootPageIds,
  };
  return withRecent(added, main.id);
}

export function newPage(parentId: string | null = null, title = ""): Page {
  return createPageRecord(title, "", parentId, [createBlock()]);
}

export function renamePage(workspace: Workspace, pageId: string, title: string, now?: Time): Workspace {
  const name = title.trim() || localize("Untitled");
  const rename = (page: Page) => (page.title === name ? page : { ...page, title: name });
  return changePage(workspace, pageId, rename, now)[0];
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
  const id = newId("page");
  const copy: Page = {
    ...rest,
    id,
    title: localize("{0} copy").replace("{0}", () => page.title || localize("Untitled")),
    createdAt: now,
    updatedAt: now,
    blocks: cloneBlocks(page.blocks, { from: pageId, to: id }),
  };
  const index = workspace.rootPageIds.indexOf(pageId);
  return [addPages(workspace, [copy], index === -1 ? undefined : index + 1), copy];
}
