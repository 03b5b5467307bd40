import { mapInnerLists } from "../blocks/blockWalk.ts";
import { changedPageIds, copyPageMap } from "../pageMap.ts";
import { isBlankLine } from "../pageRules.ts";
import type { Block, Page, Workspace } from "../records.ts";
import { deepEqual } from "./deepEqual.ts";
import { mergeIdList } from "./mergeLists.ts";
import { mergePage } from "./mergePages.ts";
import { replaceEach } from "./movedBlocks.ts";
import { placesIn } from "./places.ts";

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
  const isMoved = (block: Block) => left.has(block.id) || (block.type === "page" && stayed.has(block.pageId));
  const withoutMoved = (blocks: Block[]): Block[] =>
    replaceEach(blocks, (block) => (isMoved(block) ? [] : [mapInnerLists(block, withoutMoved)]));
  const isWritten = (block: Block) => !isBlankLine(block);
  for (const id of changedPageIds(pages, current.pages)) {
    const [mine, now] = [pages[id], current.pages[id]];
    if (!mine || !now) continue;
    const before = withoutMoved(now.blocks);
    if (before === now.blocks) continue;
    const merged = mergePage({ ...now, blocks: before }, now, mine);
    // The empty line that the block took the place of need not come back.
    const isSame = deepEqual(merged.blocks.filter(isWritten), now.blocks.filter(isWritten));
    pages[id] = isSame ? { ...merged, blocks: now.blocks } : merged;
  }

  const others = current.rootPageIds.filter((id) => !stayed.has(id));
  const rootPageIds = mergeIdList(others, step.rootPageIds, current.rootPageIds);
  return { ...step, pages, rootPageIds };
}
