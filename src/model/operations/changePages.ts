import { hasSameStructure } from "../blocks/signature.ts";
import { findPage, pageIn, withPage } from "../pageMap.ts";
import { linkedPageIds } from "../pageRules.ts";
import type { Block, Page, Time, Workspace } from "../records.ts";
import { moveToTrash, restoreFromTrash } from "./trash.ts";

/** The new workspace, and the sub-pages that went to the trash with the change. */
export type PageChange = [workspace: Workspace, trashed: readonly Page[]];

/**
 * Changes a page. Whatever a page holds is changed through here or `changePages`: by the page itself, by a
 * database on it, by the page of a row or by one block. In the store such an update has the history "edit".
 */
export function changePage(
  workspace: Workspace,
  pageId: string,
  change: (page: Page) => Page,
  now?: Time,
): PageChange {
  const page = pageIn(workspace, pageId);
  const changed = page && change(page);
  return changed && changed !== page ? changePages(workspace, [changed], now) : [workspace, []];
}

/** Changes what stands on a page. */
export function changePageBlocks(
  workspace: Workspace,
  pageId: string,
  change: (blocks: Block[]) => Block[],
  now?: Time,
): PageChange {
  const changeBlocksOf = (page: Page) => {
    const blocks = change(page.blocks);
    return blocks === page.blocks ? page : { ...page, blocks };
  };
  return changePage(workspace, pageId, changeBlocksOf, now);
}

/**
 * Stores pages that change together, and gives them their time. Sub-pages whose links left these pages go
 * to the trash; a link that comes back, by pasting what was cut, brings its page back.
 */
export function changePages(workspace: Workspace, changed: readonly Page[], now = Date.now()): PageChange {
  const stored = changed.reduce((current, page) => withPage(current, { ...page, updatedAt: now }), workspace);
  const blocksIn = (state: Workspace, id: string) => pageIn(state, id)?.blocks ?? [];
  // Links come and go with blocks: a letter or a value of a cell need not be searched for them.
  const rebuilt = changed.filter(({ id, blocks }) => !hasSameStructure(blocksIn(workspace, id), blocks));
  if (rebuilt.length === 0) return [stored, []];

  const linksIn = (state: Workspace) => linkedPageIds(rebuilt.flatMap(({ id }) => blocksIn(state, id)));
  const [wasLinked, isLinked] = [linksIn(workspace), linksIn(stored)];
  const returning = stored.trash.filter(({ page }) => isLinked.has(page.id) && !wasLinked.has(page.id));
  const withReturned = returning.reduce((current, { page }) => {
    const parent = rebuilt.find(({ blocks }) => linkedPageIds(blocks).has(page.id));
    return restoreFromTrash(current, page.id, parent?.id, now);
  }, stored);

  const trashed = [...wasLinked].flatMap((id) => {
    const child = isLinked.has(id) ? undefined : findPage(stored.pages, id);
    return child && rebuilt.some((page) => page.id === child.parentId) ? [child] : [];
  });
  return [trashed.reduce((current, { id }) => moveToTrash(current, id, now), withReturned), trashed];
}
