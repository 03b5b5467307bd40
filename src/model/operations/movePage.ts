import { takeBlock } from "../blocks/moveBlocks.ts";
import { type PageMap, withPage } from "../pageMap.ts";
import { healPageLinks, pageSortKey } from "../pageRules.ts";
import { childPages, isWithin, keepPasswordLock } from "../pageTree.ts";
import type { Page, Workspace } from "../records.ts";
import { changePages } from "./changePages.ts";

/** Gives the page its place among its new siblings; numbers them anew when there is no room between two. */
function placeAmongSiblings(pages: PageMap, page: Page, beforeId: string | undefined): Page[] {
  const siblings = (childPages(pages).get(page.parentId ?? "") ?? []).filter((other) => other.id !== page.id);
  const found = siblings.findIndex((other) => other.id === beforeId);
  const index = found === -1 ? siblings.length : found;
  const previous = siblings[index - 1];
  const next = siblings[index];
  if (!previous && !next) {
    const { sortOrder: _old, ...unordered } = page;
    return [unordered];
  }
  if (!next) return [{ ...page, sortOrder: pageSortKey(previous as Page) + 1 }];
  if (!previous) return [{ ...page, sortOrder: pageSortKey(next) - 1 }];

  const [low, high] = [pageSortKey(previous), pageSortKey(next)];
  const middle = (low + high) / 2;
  if (middle > low && middle < high) return [{ ...page, sortOrder: middle }];
  return siblings.toSpliced(index, 0, page).map((one, at) => ({ ...one, sortOrder: (at + 1) * 1024 }));
}

/** The parent that a page leaves, without the link to it. */
function withoutLink(parent: Page | undefined, pageId: string): Page | undefined {
  const result =
    parent && takeBlock(parent.blocks, (block) => block.type === "page" && block.pageId === pageId);
  return result ? { ...parent, blocks: result.blocks } : undefined;
}

/** The parent that a page comes to, when it does not link to it yet. */
function withLink(parent: Page | undefined, page: Page): Page | undefined {
  const healed = parent && healPageLinks({ [parent.id]: parent, [page.id]: page })[parent.id];
  return healed === parent ? undefined : healed;
}

/**
 * Moves a page under another one, or to the top level, before a sibling or to the end. A move onto
 * itself, below itself or to where it already stands changes nothing.
 */
export function movePage(
  workspace: Workspace,
  pageId: string,
  newParentId: string | null,
  beforeId?: string,
  now = Date.now(),
): Workspace {
  const { pages } = workspace;
  const page = pages[pageId];
  if (!page || pageId === beforeId) return workspace;
  if (newParentId !== null && (!pages[newParentId] || isWithin(pages, newParentId, pageId))) return workspace;
  const isReorder = page.parentId === newParentId;
  if (isReorder && beforeId === undefined) return workspace;

  const rest = workspace.rootPageIds.filter((id) => id !== pageId);
  const rootAt = beforeId === undefined ? -1 : rest.indexOf(beforeId);
  const rootPageIds =
    newParentId !== null || page.template
      ? rest
      : rest.toSpliced(rootAt === -1 ? rest.length : rootAt, 0, pageId);

  const moved = keepPasswordLock(pages, page, pages, { ...page, parentId: newParentId });
  const placed = newParentId === null ? [moved] : placeAmongSiblings(pages, moved, beforeId);
  // Siblings that were numbered anew are no newer for it.
  const ordered = placed.reduce(withPage, { ...workspace, rootPageIds });
  const parents = isReorder
    ? []
    : [withoutLink(pages[page.parentId ?? ""], pageId), withLink(pages[newParentId ?? ""], moved)];
  const changed = [ordered.pages[pageId], ...parents].filter((one) => one !== undefined);
  return changePages(ordered, changed, now)[0];
}
