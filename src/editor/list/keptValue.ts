import { useState } from "react";
import type { PageMap } from "../../model/pageMap.ts";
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

const contentFields = new Set<string>(["blocks", "updatedAt", "comments"] satisfies (keyof Page)[]);

function isSameMeta(a: Page, b: Page): boolean {
  for (const field in { ...a, ...b }) {
    if (!contentFields.has(field) && a[field as keyof Page] !== b[field as keyof Page]) return false;
  }
  return true;
}

function areSamePages(kept: PageMap | undefined, pages: PageMap | undefined): boolean {
  if (!kept || !pages) return false;
  let count = 0;
  for (const id in pages) {
    const [before, page] = [kept[id], pages[id]];
    if (!before || !page || (before !== page && !isSameMeta(before, page))) return false;
    count++;
  }
  return Object.keys(kept).length === count;
}

/** The map of pages, the same one while only what is written in pages changes. */
export const useStablePageMeta = (pages: PageMap | undefined): PageMap | undefined =>
  useKept(pages, areSamePages);
