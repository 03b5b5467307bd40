import { copyPageMap, type PageMap } from "../pageMap.ts";
import type { Page } from "../records.ts";
import { blocksOf, findBlock, findBlocks, markChanged, takeOut, withBothTexts } from "./pageBlocks.ts";
import { placesIn } from "./places.ts";

/** Blocks that stand in more than one place, with the pages of all places. */
export type RepeatedBlocks = ReadonlyMap<string, readonly string[]>;

/** Looks for blocks of some pages that stand a second time anywhere; `pause` is awaited between stretches of pages. */
export async function findRepeatedBlocks(
  pages: PageMap,
  changed: Iterable<string>,
  pause: () => Promise<void>,
): Promise<RepeatedBlocks> {
  const wanted = new Set<string>();
  for (const id of changed) for (const blockId of placesIn(blocksOf(pages[id])).keys()) wanted.add(blockId);
  const repeated = new Map<string, string[]>();
  const ids = wanted.size > 0 ? Object.keys(pages) : [];
  for (let at = 0; at < ids.length; at += stretch) {
    if (at > 0) await pause();
    for (const [id, places] of findBlocks(pages, wanted, ids.slice(at, at + stretch)))
      repeated.set(id, [...(repeated.get(id) ?? []), ...places]);
  }
  for (const [id, places] of repeated) if (places.length < 2) repeated.delete(id);
  return repeated;
}
const stretch = 200;

/**
 * Settles blocks that stand in several places, from their pages alone, so that every device comes to the
 * same: the copy on the page whose id sorts first stays. Text that only another copy has follows it.
 */
export function settleRepeatedBlocks(pages: PageMap, repeated: RepeatedBlocks): PageMap {
  const settled = copyPageMap(pages);
  let isChanged = false;
  for (const [id, places] of repeated) {
    const [first, ...others] = [...new Set(places)]
      .sort()
      .filter((at) => findBlock(blocksOf(settled[at]), id));
    for (const from of first === undefined ? [] : [first, ...others]) {
      const left = from === first ? 1 : 0;
      for (let out = takeOut(settled[from], id, left); out; out = takeOut(settled[from], id, left)) {
        settled[from] = out.page;
        settled[first as string] = withBothTexts(settled[first as string] as Page, id, out.taken, from);
        if (from !== first) markChanged(settled, [first as string, from]);
        isChanged = true;
      }
    }
  }
  return isChanged ? settled : pages;
}
