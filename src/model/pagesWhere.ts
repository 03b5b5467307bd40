import { rootOf } from "./changedEntries.ts";
import { changedPageIds, type PageMap } from "./pageMap.ts";
import type { Page } from "./records.ts";

/** Finds the pages of which something is true. After an edit only the edited ones are asked. */
export function pagesWhere(isTrue: (page: Page) => boolean): (pages: PageMap) => readonly Page[] {
  /** The latest answer for maps that were made of one another. */
  const latest = new WeakMap<object, { pages: PageMap; found: readonly Page[] }>();
  const follow = (pages: PageMap): readonly Page[] | undefined => {
    const last = latest.get(rootOf(pages));
    let found = last?.found;
    for (const id of last ? changedPageIds(last.pages, pages) : []) {
      const [was, is] = [last?.pages[id], pages[id]].map((page) => (page && isTrue(page) ? page : undefined));
      if (!was && !is) continue;
      // One that comes or goes is seldom, and has its place among the others.
      if (!was || !is) return undefined;
      found = found?.map((page) => (page === was ? is : page));
    }
    return found;
  };
  return (pages) => {
    const found = follow(pages) ?? Object.values(pages).filter(isTrue);
    latest.set(rootOf(pages), { pages, found });
    return found;
  };
}

/** The templates of a workspace. */
export const templatesIn = pagesWhere((page) => page.template === true);
