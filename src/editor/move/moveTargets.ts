import type { PageMap } from "../../model/pageMap.ts";
import { ancestorsOf } from "../../model/pageTree.ts";
import type { Page } from "../../model/records.ts";
import { foldedText } from "../../model/searchFolding.ts";

/** A target besides the pages: the top level, or another workspace. */
export interface MovePlace {
  id: string;
  label: string;
  /** People gave it this name: it is not translated. */
  isName?: boolean;
  /** Said at the confirmation in place of the hint on undo. */
  note?: string;
}

const titleOf = (page: Pick<Page, "title">) => page.title || "Untitled";
const ancestorsShown = 8;

/** The titles of the pages above a page, from the top down. */
export function ancestorPath(pages: PageMap, pageId: string): string {
  return ancestorsOf(pages, pageId).slice(0, ancestorsShown).map(titleOf).reverse().join(" / ");
}

/** The places and pages that a query finds. Locked pages take nothing in. */
export function moveTargets(
  pages: PageMap,
  places: readonly MovePlace[],
  { query, fromPageId }: { query: string; fromPageId: string },
): { places: MovePlace[]; pages: Page[] } {
  const wanted = foldedText(query.trim());
  const matches = (text: string) => foldedText(text).includes(wanted);
  return {
    places: places.filter((place) => matches(place.label)),
    pages: Object.values(pages)
      .filter((page) => page.id !== fromPageId && !page.locked && matches(titleOf(page)))
      .sort((a, b) => titleOf(a).localeCompare(titleOf(b))),
  };
}
