import type { PageMap } from "../../../../model/pageMap.ts";
import type { Page } from "../../../../model/records.ts";

const known = new WeakMap<PageMap, readonly Page[]>();

/** The pages that are the notes of a day. All tiles of a moment share one search. */
export function dailyNotesIn(pages: PageMap): readonly Page[] {
  const notes = known.get(pages) ?? Object.values(pages).filter(({ dailyDate }) => dailyDate);
  known.set(pages, notes);
  return notes;
}
