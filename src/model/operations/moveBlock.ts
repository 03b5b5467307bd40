/*
 * Moves one block to the end of another page as a single change. The block is lifted out of its
 * page first, then the sub-pages it links to are sorted into those that can follow and those that
 * cannot, and both pages and the followers are handed on together. A null result means the move
 * was refused.
 */
import { findBlockDeep } from "../blocks/blockWalk.ts";
import { takeBlock } from "../blocks/moveBlocks.ts";
import { findPage } from "../pageMap.ts";
import { isBlankLine, linkedPageIds } from "../pageRules.ts";
import { isWithin, keepPasswordLock } from "../pageTree.ts";
import type { Block, Page, Workspace } from "../records.ts";
import { changePages } from "./changePages.ts";

interface BlockMove {
  workspace: Workspace;
  moved: Block;
  /** The page that came along with a link to it. */
  child?: Page;
}

/** Moves a block to the end of another page. Sub-pages that it links to come along. */
export function moveBlockToPage(
  workspace: Workspace,
  blockId: string,
  fromPageId: string,
  toPageId: string,
  now = Date.now(),
): BlockMove | null {
  const { pages } = workspace;
  const source = pages[fromPageId];
  const target = pages[toPageId];
  if (!source || !target || source === target) return null;
  const result = takeBlock(source.blocks, blockId);
  // Somebody else may have brought it there a moment ago.
  if (!result || findBlockDeep(target.blocks, blockId)) return null;

  const { taken } = result;
  const linked = [...linkedPageIds([taken])].flatMap((id) => findPage(pages, id) ?? []);
  const children = linked.filter((page) => page.parentId === source.id);
  // A page cannot go below itself. When a table linking to a and b moves onto a page inside a,
  // only b follows.
  const along = children.filter((page) => !isWithin(pages, target.id, page.id));
  const isOneLink = taken.type === "page";
  // A bigger block may leave such a page behind, but a lone link is refused.
  if (isOneLink && along.length < children.length) return null;

  // Drops blank lines anywhere in the target's own list, not just the last one.
  const kept = target.blocks.filter((block) => !isBlankLine(block));
  const [changed] = changePages(
    workspace,
    [
      { ...source, blocks: result.blocks },
      { ...target, blocks: [...kept, taken] },
      ...along.map((page) => keepPasswordLock(pages, page, pages, { ...page, parentId: target.id })),
    ],
    now,
  );
  const stays = (id: string) => !along.some((page) => page.id === id);
  return {
    moved: taken,
    child: isOneLink ? along[0] : undefined,
    workspace: {
      ...changed,
      rootPageIds: workspace.rootPageIds.filter(stays),
    },
  };
}
