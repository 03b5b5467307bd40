import { mapInnerLists } from "./blocks/blockWalk.ts";
import { lockedIds, withoutLockedNames } from "./lockedNames.ts";
import { mapShared } from "./mapShared.ts";
import { findPage, type PageMap } from "./pageMap.ts";
import type { Block, Page, Row, Workspace } from "./records.ts";
import { isWithheld, visibleWorkspace } from "./visibleWorkspace.ts";

/** What is left of the page of a row with the notes password is an empty one, which needs no lock. */
function withoutLock(row: Row): Row {
  if (!row.passwordLocked) return row;
  const { passwordLocked: _lock, ...rest } = row;
  return rest;
}

/** Blocks without their links to pages that stay behind. */
function withoutDeadLinks(blocks: Block[], all: PageMap, open: PageMap): Block[] {
  const isDead = (block: Block) =>
    block.type === "page" && !findPage(open, block.pageId) && findPage(all, block.pageId) !== undefined;
  const left = blocks.some(isDead) ? blocks.filter((block) => !isDead(block)) : blocks;
  return mapShared(left, (block) => {
    const inside = mapInnerLists(block, (list) => withoutDeadLinks(list, all, open));
    return inside.type === "database" ? { ...inside, rows: mapShared(inside.rows, withoutLock) } : inside;
  });
}

/**
 * A copy of private notes that other people may read: without the trash, and without whatever the notes password
 * hides, the pages of rows included, and the names of such pages.
 */
export function notesForOthers(workspace: Workspace): Workspace {
  const { pages: all, ...rest } = visibleWorkspace({ ...workspace, trash: [] }, false);
  const open: PageMap = Object.fromEntries(Object.entries(all).filter(([, page]) => !isWithheld(page)));
  const isOpen = (id: string) => findPage(open, id) !== undefined;
  const pages = withoutLockedNames(Object.values(open), lockedIds(workspace)).map((page): [string, Page] => [
    page.id,
    { ...page, blocks: withoutDeadLinks(page.blocks, all, open) },
  ]);
  return {
    ...rest,
    pages: Object.fromEntries(pages),
    rootPageIds: rest.rootPageIds.filter(isOpen),
    favorites: rest.favorites.filter(isOpen),
    recents: rest.recents.filter(isOpen),
  };
}
