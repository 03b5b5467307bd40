import { changeRow } from "../../database/engine/rows/rowEdits.ts";
import { stampRow } from "../../database/engine/rows/stampRow.ts";
import { ownSignature } from "../../database/views/ownSignature.ts";
import { mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { cloneBlock } from "../../model/blocks/cloneBlock.ts";
import { withMemoriesOf } from "../../model/blocks/memories.ts";
import { titleText } from "../../model/databaseIndex.ts";
import { newId } from "../../model/ids.ts";
import { mapShared } from "../../model/mapShared.ts";
import { findBlocks, visitBlocks } from "../../model/merge/pageBlocks.ts";
import { changePage, type PageChange } from "../../model/operations/changePages.ts";
import { updateDatabase } from "../../model/operations/databases.ts";
import { findPage, type PageMap } from "../../model/pageMap.ts";
import { linkedPageIds } from "../../model/pageRules.ts";
import type { Block, Page, Row, Workspace } from "../../model/records.ts";
import { patchRecord } from "../view/pageChanges.ts";
import type { RowPlace } from "../view/pageViewProps.ts";
import { withLockedRowsOf } from "./lockedRows.ts";

/** What a version brings back: the rest of the page or row stays as it is. */
export type RestoredState = Pick<Page, "title" | "icon" | "blocks">;

/** Gives ids of their own to blocks that have moved elsewhere since: no id may stand twice. */
function withoutMovedIds(pages: PageMap, present: Block[], blocks: Block[]): Block[] {
  const returning = new Set<string>();
  visitBlocks(blocks, ({ id }) => returning.add(id));
  visitBlocks(present, ({ id }) => returning.delete(id));
  const moved = returning.size > 0 ? findBlocks(pages, returning, Object.keys(pages)) : returning;
  const renew = (list: Block[]): Block[] =>
    mapShared(list, (block) => (moved.has(block.id) ? cloneBlock(block) : mapInnerLists(block, renew)));
  return moved.size > 0 ? renew(blocks) : blocks;
}

/** Keeps a link to each sub-page that the version does not know: without one it would go to the trash. */
function withLinksOf(pages: PageMap, pageId: string, present: Block[], blocks: Block[]): Block[] {
  const linked = linkedPageIds(blocks);
  const links = [...linkedPageIds(present)]
    .filter((id) => !linked.has(id) && findPage(pages, id)?.parentId === pageId)
    .map((id): Block => ({ id: newId("page-link"), type: "page", pageId: id }));
  return [...blocks, ...links];
}

/** The blocks of a version as they can take the place of the present ones. */
function blocksForNow(pages: PageMap, pageId: string, present: Block[], version: Block[]): Block[] {
  const withOwnIds = withoutMovedIds(pages, present, version);
  const withMemories = withMemoriesOf(present, withOwnIds);
  return withLinksOf(pages, pageId, present, withLockedRowsOf(present, withMemories));
}

/** Brings an earlier state of a page back. */
export function restorePageVersion(workspace: Workspace, pageId: string, state: RestoredState): PageChange {
  return changePage(workspace, pageId, (page) => ({
    ...page,
    title: state.title,
    icon: state.icon,
    blocks: blocksForNow(workspace.pages, pageId, page.blocks, state.blocks),
  }));
}

/** Brings an earlier state of a row on a page back. */
export function restoreRowVersion(
  workspace: Workspace,
  pageId: string,
  { databaseId, rowId }: RowPlace,
  state: RestoredState,
): PageChange {
  return updateDatabase(workspace, databaseId, (database) => {
    const titleId = database.columns[0]?.id;
    const withTitle = (row: Row) =>
      titleId === undefined || titleText(database, row) === state.title
        ? row.cells
        : { ...row.cells, [titleId]: state.title };
    return changeRow(database, { rowId }, (row) =>
      stampRow(
        patchRecord(row, {
          icon: state.icon || undefined,
          blocks: blocksForNow(workspace.pages, pageId, row.blocks ?? [], state.blocks),
          cells: withTitle(row),
        }),
        ownSignature(),
      ),
    );
  });
}
