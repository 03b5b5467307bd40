import { takeBlock } from "../blocks/moveBlocks.ts";
import { copyPageMap, type PageMap } from "../pageMap.ts";
import { healPageLinks, pageSortKey } from "../pageRules.ts";
import { childPages, isWithin, keepPasswordLock } from "../pageTree.ts";
import type { Page, Workspace } from "../records.ts";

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

/** Takes the link to a page out of the parent that it leaves. */
function withoutLink(parent: Page | undefined, pageId: string, now: number): Page | undefined {
  const result =
    parent && takeBlock(parent.blocks, (block) => block.type === "page" && block.pageId === pageId);
  return result ? { ...parent, blocks: result.blocks, updatedAt: now } : undefined;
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

  const moved: Page = { ...page, parentId: newParentId, updatedAt: now };
  let changed = copyPageMap(pages);
  changed[pageId] = moved;
  changed[pageId] = keepPasswordLock(pages, page, changed, moved);
  if (newParentId !== null) {
    for (const sibling of placeAmongSiblings(pages, changed[pageId], beforeId)) changed[sibling.id] = sibling;
  }
  if (!isReorder) {
    const oldParent = withoutLink(pages[page.parentId ?? ""], pageId, now);
    if (oldParent) changed[oldParent.id] = oldParent;
    changed = healPageLinks(changed, new Set([pageId]));
  }
  return { ...workspace, pages: changed, rootPageIds };
}
