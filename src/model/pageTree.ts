import type { PageMap } from "./pageMap.ts";
import { isPasswordLocked, pageSortKey } from "./pageRules.ts";
import type { Page, Workspace } from "./records.ts";

/** Nobody nests pages this deep; a ring of parents ends here. */
const maxDepth = 100;

/** The parents of a page, the nearest first. Two people can make a ring of them; it ends the list. */
export function ancestorsOf(pages: PageMap, pageId: string): Page[] {
  const found: Page[] = [];
  const seen = new Set([pageId]);
  let parentId = pages[pageId]?.parentId;
  while (parentId && !seen.has(parentId) && found.length < maxDepth) {
    const parent = pages[parentId];
    if (!parent) break;
    seen.add(parentId);
    found.push(parent);
    parentId = parent.parentId;
  }
  return found;
}

/** Whether a page is the given one or lies somewhere below it. */
export function isWithin(pages: PageMap, pageId: string, ancestorId: string): boolean {
  return pageId === ancestorId || ancestorsOf(pages, pageId).some((page) => page.id === ancestorId);
}

export type ChildPages = ReadonlyMap<string, readonly Page[]>;

const knownChildren = new WeakMap<PageMap, ChildPages>();

/** The sub-pages of every page in the order in which they are shown; made once for each map of pages. */
export function childPages(pages: PageMap): ChildPages {
  const known = knownChildren.get(pages);
  if (known) return known;
  const children = new Map<string, Page[]>();
  for (const id in pages) {
    const page = pages[id];
    if (!page?.parentId) continue;
    const siblings = children.get(page.parentId);
    if (siblings) siblings.push(page);
    else children.set(page.parentId, [page]);
  }
  for (const siblings of children.values()) siblings.sort((a, b) => pageSortKey(a) - pageSortKey(b));
  knownChildren.set(pages, children);
  return children;
}

/** A page and everything below it. */
export function withDescendants(pages: PageMap, pageId: string): Page[] {
  const children = childPages(pages);
  const found = new Map<string, Page>();
  const visit = (page: Page | undefined) => {
    if (!page || found.has(page.id)) return;
    found.set(page.id, page);
    for (const child of children.get(page.id) ?? []) visit(child);
  };
  visit(pages[pageId]);
  return [...found.values()];
}

const knownTopLevel = new WeakMap<PageMap, { rootPageIds: string[]; pages: Page[] }>();

/**
 * The pages that the sidebar shows at the top: the ordered ones, then those whose parent is missing or
 * that stand in a ring of parents. Their records stay as they are: the parent may still arrive.
 */
export function topLevelPages(workspace: Pick<Workspace, "pages" | "rootPageIds">): Page[] {
  const { pages, rootPageIds } = workspace;
  const known = knownTopLevel.get(pages);
  if (known?.rootPageIds === rootPageIds) return known.pages;

  const found = new Map<string, Page>();
  for (const id of rootPageIds) {
    const page = pages[id];
    if (page && !page.template && !pages[page.parentId ?? ""]) found.set(id, page);
  }
  const children = childPages(pages);
  const reached = new Set<string>();
  const reach = (id: string) => {
    if (reached.has(id)) return;
    reached.add(id);
    for (const child of children.get(id) ?? []) reach(child.id);
  };
  for (const id of found.keys()) reach(id);
  for (const id in pages) {
    const page = pages[id];
    if (!page || page.template || reached.has(id)) continue;
    // Of a lost branch its top is shown, of a ring the page that comes first.
    const top = ancestorsOf(pages, id).at(-1) ?? page;
    const shown = top.parentId && pages[top.parentId] ? page : top;
    if (!found.has(shown.id)) found.set(shown.id, shown);
    reach(shown.id);
  }
  const result = [...found.values()];
  knownTopLevel.set(pages, { rootPageIds, pages: result });
  return result;
}

/** A page that leaves a locked ancestor takes the lock along; `was` is the page where it stood before. */
export function keepPasswordLock(before: PageMap, was: Page, after: PageMap, page: Page): Page {
  return isPasswordLocked(before, was) && !isPasswordLocked(after, page)
    ? { ...page, passwordLocked: true }
    : page;
}
