import { mapInnerLists } from "../blocks/blockWalk.ts";
import { changedPageIds, copyPageMap, findPage, type PageMap } from "../pageMap.ts";
import { isBlankLine } from "../pageRules.ts";
import type { Block, Page, Workspace } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergeIdList } from "./mergeLists.ts";
import { mergePage } from "./mergePages.ts";
import { replaceEach } from "./movedBlocks.ts";
import { placesIn } from "./places.ts";
import { ChangingPages, documentsIn } from "./trashedPages.ts";

/**
 * A step of undo would move blocks and sub-pages back into pages that others have deleted since. They stay where they
 * are now. `lost` are these pages as the step had them.
 */
export function keepOutOfLost(step: Workspace, lost: readonly Page[], current: Workspace): Workspace {
  const gone = new Map(lost.flatMap((page) => (step.pages[page.id] ? [] : [[page.id, page]])));
  if (gone.size === 0) return step;
  const pages = copyPageMap(step.pages);
  const isHomeless = (page: Page | undefined) => gone.has(page?.parentId ?? "");

  const stayed = new Set<string>();
  for (const id in pages) {
    const now = current.pages[id];
    if (!now || !isHomeless(pages[id]) || isHomeless(now)) continue;
    const { parentId, sortOrder } = now;
    pages[id] = { ...(pages[id] as Page), parentId, sortOrder };
    stayed.add(id);
  }

  const left = placesIn([...gone.values()].flatMap(({ blocks }) => blocks));
  keepInPlace(
    pages,
    current,
    (block) => left.has(block.id) || (block.type === "page" && stayed.has(block.pageId)),
  );

  const others = current.rootPageIds.filter((id) => !stayed.has(id));
  const rootPageIds = mergeIdList(others, step.rootPageIds, current.rootPageIds);
  return { ...step, pages, rootPageIds };
}

/** Blocks that a step would take away from where they stand now: puts them there in the pages of the step. */
function keepInPlace(pages: PageMap, current: Workspace, stays: (block: Block) => boolean): void {
  const without = (blocks: Block[]): Block[] =>
    replaceEach(blocks, (block) => (stays(block) ? [] : [mapInnerLists(block, without)]));
  const isWritten = (block: Block) => !isBlankLine(block);
  for (const id of changedPageIds(pages, current.pages)) {
    const [mine, now] = [pages[id], current.pages[id]];
    if (!mine || !now) continue;
    const before = without(now.blocks);
    if (before === now.blocks) continue;
    const merged = mergePage({ ...now, blocks: before }, now, mine);
    // The empty line that the block took the place of need not come back.
    const isSame = deepEqual(merged.blocks.filter(isWritten), now.blocks.filter(isWritten));
    pages[id] = isSame ? { ...merged, blocks: now.blocks } : merged;
  }
}

/**
 * A step of undo would let go of pages in which others have written since. They stay as they are, with those above
 * them and their links.
 */
export function keepWritten(step: Workspace, written: Iterable<string>, current: Workspace): Workspace {
  const kept = new Set<string>();
  const changing = new ChangingPages(step.pages, step.trash);
  const thrownAway = documentsIn(current.trash);
  for (const id of written) {
    let page = findPage(current.pages, id);
    if (!page && !changing.get(id) && thrownAway.has(id)) kept.add(id);
    while (page && !step.pages[page.id] && !kept.has(page.id)) {
      kept.add(page.id);
      page = findPage(current.pages, page.parentId ?? "");
    }
  }
  if (kept.size === 0) return step;
  for (const id of kept) changing.put(id, current.pages[id] ?? thrownAway.get(id) ?? null);
  changing.rejoinFamilies();
  const { pages, trash } = changing;
  keepInPlace(pages, current, (block) => block.type === "page" && kept.has(block.pageId));
  const others = current.rootPageIds.filter((id) => !kept.has(id));
  return { ...step, pages, trash, rootPageIds: mergeIdList(others, step.rootPageIds, current.rootPageIds) };
}
