import type { Page, Workspace } from "./records.ts";

export type PageMap = Record<string, Page>;

/** The page under an id that somebody wrote, which may be no page's: "constructor" names none. */
export function findPage(pages: PageMap | undefined, id: string): Page | undefined {
  return pages && Object.hasOwn(pages, id) ? pages[id] : undefined;
}

/** A copy of the map of pages. Key by key, since spreading thousands of pages takes twice as long. */
export function copyPageMap(pages: PageMap): PageMap {
  const copy: PageMap = {};
  for (const id in pages) copy[id] = pages[id] as Page;
  return copy;
}

/** The ids in maps that `withPage` made, which nobody changes any more: asking for thousands takes time. */
const knownIds = new WeakMap<PageMap, string[]>();
/** For maps that `withPage` made: the map before, and the page in which they differ. */
const replacements = new WeakMap<PageMap, { before: WeakRef<PageMap>; id: string }>();

/**
 * The id of the one page in which two maps differ, when the later was made from the earlier by
 * `withPage`: looking for a letter among thousands of pages takes longer than writing it.
 */
export function replacedPage(before: PageMap, after: PageMap): string | undefined {
  const replacement = replacements.get(after);
  return replacement?.before.deref() === before ? replacement?.id : undefined;
}

/** The ids of the pages in which two maps differ, those that only one of them has included. */
export function changedPageIds(before: PageMap, after: PageMap): string[] {
  const one = replacedPage(before, after);
  if (one !== undefined) return [one];
  const ids: string[] = [];
  if (before === after) return ids;
  for (const id in after) if (after[id] !== before[id]) ids.push(id);
  for (const id in before) if (!after[id]) ids.push(id);
  return ids;
}

const contentFields = new Set<string>(["blocks", "updatedAt", "comments"] satisfies (keyof Page)[]);

/** Whether two states of a page differ at most in what is written in it, and not in its name, place or look. */
export function isSameOutside(a: Page, b: Page): boolean {
  for (const field in { ...a, ...b }) {
    if (!contentFields.has(field) && a[field as keyof Page] !== b[field as keyof Page]) return false;
  }
  return true;
}

/** The workspace with a page put in or replaced; the same one when nothing changes. */
export function withPage(workspace: Workspace, page: Page): Workspace {
  const before = workspace.pages;
  if (before[page.id] === page) return workspace;
  const ids = knownIds.get(before) ?? Object.keys(before);
  const pages: PageMap = {};
  for (const id of ids) pages[id] = before[id] as Page;
  pages[page.id] = page;
  if (before[page.id]) knownIds.set(pages, ids);
  replacements.set(pages, { before: new WeakRef(before), id: page.id });
  return { ...workspace, pages };
}

const knownLists = new WeakMap<PageMap, Page[]>();
/** Maps that said the same as an earlier one: an editor is drawn more than once for each edit. */
const knownSame = new WeakMap<PageMap, PageMap>();

/** The pages of a map that is compared again at each keystroke; reading thousands by name takes longer. */
function listOf(pages: PageMap): Page[] {
  const list = knownLists.get(pages) ?? Object.values(pages);
  knownLists.set(pages, list);
  return list;
}

/** Whether two maps of pages differ at most in what is written in the pages. */
export function areSamePages(kept: PageMap | undefined, pages: PageMap | undefined): boolean {
  if (!kept || !pages) return false;
  if (knownSame.get(pages) === kept) return true;
  const before = listOf(kept);
  const now = Object.values(pages);
  const isSame =
    before.length === now.length &&
    now.every((page, index) => {
      const last = before[index];
      return last === page || (last !== undefined && isSameOutside(last, page));
    });
  if (isSame) knownSame.set(pages, kept);
  return isSame;
}
