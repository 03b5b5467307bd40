import { useState } from "react";
import { isSameOutside, type PageMap } from "../../model/pageMap.ts";
import type { Block, Page } from "../../model/records.ts";

/** The value of an earlier drawing for as long as the new one says the same. */
export function useKept<Value>(value: Value, isSame: (kept: Value, value: Value) => boolean): Value {
  const [kept, setKept] = useState(value);
  if (kept === value || isSame(kept, value)) return kept;
  setKept(value);
  return value;
}

export const isSameList = (a: readonly Block[], b: readonly Block[]): boolean =>
  a.length === b.length && a.every((block, index) => block === b[index]);

/** Whether two records of the same shape hold the very same values. */
export function hasSameFields<Fields extends object>(a: Fields, b: Fields): boolean {
  return (Object.keys(b) as (keyof Fields)[]).every((field) => a[field] === b[field]);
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

/** The map of pages, the same one while only what is written in pages changes. */
export const useStablePageMeta = (pages: PageMap | undefined): PageMap | undefined =>
  useKept(pages, areSamePages);
