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

/** How many edits back it is worth to look: beyond that comparing all pages is no slower. */
const mostSteps = 200;

/** The same for several steps of `withPage`; undefined when the later map came about in another way. */
function replacedPages(before: PageMap, after: PageMap): string[] | undefined {
  const ids = new Set<string>();
  let map = after;
  for (let steps = 0; steps < mostSteps && map !== before; steps++) {
    const replacement = replacements.get(map);
    const last = replacement?.before.deref();
    if (!replacement || !last) return undefined;
    ids.add(replacement.id);
    map = last;
  }
  return map === before ? [...ids].filter((id) => before[id] !== after[id]) : undefined;
}

/**
 * Answers what `compute` makes of all pages. After edits of pages that it does not concern, neither before nor
 * after them, it is the very answer of before.
 */
export function onceForPages<Result extends object>(
  compute: (pages: PageMap) => Result,
  concerns: (page: Page) => boolean,
): (pages: PageMap) => Result {
  const known = new WeakMap<PageMap, Result>();
  const findKnown = (pages: PageMap): Result | undefined => {
    let map = pages;
    for (let steps = 0; steps < mostSteps; steps++) {
      const found = known.get(map);
      if (found) return found;
      const { id = "", before } = replacements.get(map) ?? {};
      const last = before?.deref();
      if (!last || [last[id], map[id]].some((page) => page && concerns(page))) return undefined;
      map = last;
    }
    return undefined;
  };
  return (pages) => {
    const result = findKnown(pages) ?? compute(pages);
    known.set(pages, result);
    return result;
  };
}

/** The templates of a workspace. */
export const templatesIn = onceForPages(
  (pages): readonly Page[] => Object.values(pages).filter((page) => page.template),
  (page) => page.template === true,
);

/** The ids of the pages in which two maps differ, those that only one of them has included. */
export function changedPageIds(before: PageMap, after: PageMap): string[] {
  const replaced = replacedPages(before, after);
  if (replaced) return replaced;
  const ids: string[] = [];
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
  if (kept === pages || knownSame.get(pages) === kept) return true;
  const isSame = isSameAfterEdit(kept, pages) ?? areAllSame(kept, pages);
  if (isSame) knownSame.set(pages, kept);
  return isSame;
}

/** Of a map that is one edit away from such a map, only the edited page is looked at. */
function isSameAfterEdit(kept: PageMap, pages: PageMap): boolean | undefined {
  const { id = "", before } = replacements.get(pages) ?? {};
  const last = before?.deref();
  if (!last || (last !== kept && knownSame.get(last) !== kept)) return undefined;
  const [old, page] = [last[id], pages[id]];
  return old !== undefined && page !== undefined && isSameOutside(old, page);
}

function areAllSame(kept: PageMap, pages: PageMap): boolean {
  const before = listOf(kept);
  const now = Object.values(pages);
  return (
    before.length === now.length &&
    now.every((page, index) => {
      const last = before[index];
      return last === page || (last !== undefined && isSameOutside(last, page));
    })
  );
}
