import { takeBlock } from "../blocks/moveBlocks.ts";
import { copyPageMap } from "../pageMap.ts";
import { isBlankLine } from "../pageRules.ts";
import { isWithin, keepPasswordLock } from "../pageTree.ts";
import type { Block, Page, Workspace } from "../records.ts";

interface BlockMove {
  workspace: Workspace;
  moved: Block;
  /** The page that a moved link took along. */
  child?: Page;
}

/** Moves a block to the end of another page. A link to a sub-page takes that page along. */
export function moveBlockToPage(
  workspace: Workspace,
  blockId: string,
  fromPageId: string,
  toPageId: string,
  now = Date.now(),
): BlockMove | "locked" | null {
  const source = workspace.pages[fromPageId];
  const target = workspace.pages[toPageId];
  if (!source || !target || source === target) return null;
  if (source.locked || target.locked) return "locked";
  const result = takeBlock(source.blocks, blockId);
  if (!result) return null;

  const { taken } = result;
  const linked = taken.type === "page" ? workspace.pages[taken.pageId] : undefined;
  const child = linked?.parentId === source.id ? linked : undefined;
  if (child && isWithin(workspace.pages, target.id, child.id)) return null;

  const pages = copyPageMap(workspace.pages);
  pages[source.id] = { ...source, blocks: result.blocks, updatedAt: now };
  const kept = target.blocks.filter((block) => !isBlankLine(block));
  pages[target.id] = { ...target, blocks: [...kept, taken], updatedAt: now };
  if (!child) return { moved: taken, workspace: { ...workspace, pages } };

  const moved: Page = { ...child, parentId: target.id, updatedAt: now };
  pages[child.id] = moved;
  pages[child.id] = keepPasswordLock(workspace.pages, child, pages, moved);
  return {
    moved: taken,
    child,
    workspace: { ...workspace, pages, rootPageIds: workspace.rootPageIds.filter((id) => id !== child.id) },
  };
}
