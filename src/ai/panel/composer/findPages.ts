import type { PageMap } from "../../../model/pageMap.ts";
import { isPasswordLocked } from "../../../model/pageRules.ts";
import type { Page } from "../../../model/records.ts";
import { foldForSearch } from "../../../model/searchFolding.ts";

const mostPages = 40;

/** The pages with a text in their title: the open one first, then the latest. Those that the agent can't read are left out. */
export function findPages(pages: PageMap, search: string, current: Page | undefined): Page[] {
  const wanted = foldForSearch(search.trim()).folded;
  const fits = (page: Page) =>
    foldForSearch(page.title || "Untitled").folded.includes(wanted) && !isPasswordLocked(pages, page);
  const others = Object.values(pages)
    .filter((page) => page !== current && fits(page))
    .sort((a, b) => b.updatedAt - a.updatedAt)
    .slice(0, mostPages);
  return current && fits(current) ? [current, ...others] : others;
}
