import { copyPageMap, type PageMap } from "../pageMap.ts";
import type { Page } from "../records.ts";
import { withCopy } from "./joinCopies.ts";
import { blocksOf, findBlock, markChanged, takeOut, visitBlocks } from "./pageBlocks.ts";

/** Blocks that stand in more than one place, with the pages of all places. */
export type RepeatedBlocks = ReadonlyMap<string, readonly string[]>;

/** Pages that are searched between two pauses. */
const stretch = 100;

/** Looks for blocks of some pages that stand a second time anywhere; `pause` keeps it from holding up others. */
export async function findRepeatedBlocks(
  pages: PageMap,
  changed: readonly string[],
  pause: () => Promise<void>,
): Promise<RepeatedBlocks> {
  async function visitAll(ids: readonly string[], visit: (blockId: string, pageId: string) => void) {
    for (const [index, id] of ids.entries()) {
      if (index > 0 && index % stretch === 0) await pause();
      visitBlocks(blocksOf(pages[id]), (block) => visit(block.id, id));
    }
  }
  const wanted = new Set<string>();
  await visitAll(changed, (id) => wanted.add(id));
  const first = new Map<string, string>();
  const repeated = new Map<string, string[]>();
  await visitAll(wanted.size > 0 ? Object.keys(pages) : [], (id, pageId) => {
    const other = first.get(id);
    if (other !== undefined) repeated.set(id, [...(repeated.get(id) ?? [other]), pageId]);
    else if (wanted.has(id)) first.set(id, pageId);
  });
  return repeated;
}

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
        settled[first as string] = withCopy(settled[first as string] as Page, id, out.taken, from);
        if (from !== first) markChanged(settled, [first as string, from]);
        isChanged = true;
      }
    }
  }
  return isChanged ? settled : pages;
}
