import { findDatabaseBlock } from "../../../model/blocks/databases.ts";
import { pageOfDatabase } from "../../../model/databaseIndex.ts";
import { changePage, type PageChange } from "../../../model/operations/changePages.ts";
import { type DatabaseEdits, updateDatabase, updateDatabases } from "../../../model/operations/databases.ts";
import * as pageOperations from "../../../model/operations/pages.ts";
import * as trash from "../../../model/operations/trash.ts";
import { isWithin, topLevelPages } from "../../../model/pageTree.ts";
import type { DatabaseBlock, Page, Workspace } from "../../../model/records.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { Screen } from "../screenContext.ts";
import { selectTitle } from "./focusOnPage.ts";
import type { NavigationActions } from "./navigationActions.ts";
import { titleOf } from "./titleOf.ts";

type MoveActions = typeof import("./moveActions.ts");
const moveActions = lazyCode<MoveActions>(() => import("./moveActions.ts"));
const undoOffers = lazyCode(() => import("./offerUndo.ts"));

/** Making, changing, moving and deleting pages. Each action is one change of the workspace. */
export function pageActions(screen: Screen, navigation: NavigationActions) {
  const { store, memory, selectedId, workspace, pages, showToast, guardReadOnly } = screen;

  const restorePage = (pageId: string) => {
    if (guardReadOnly()) return;
    const isThere = workspace().trash.some((entry) => entry.page.id === pageId);
    if (!isThere) return;
    store.update((current) => trash.restoreFromTrash(current, pageId));
    navigation.setSelectedPage(pageId);
    showToast("Page restored");
  };

  const withMoveActions = (run: (code: MoveActions) => void): void => {
    moveActions.fetch().then(run, () => showToast("This part could not be shown.", "error"));
  };
  let drop: { blockIds: string[]; fromPageId: string; toPageId: string } | null = null;
  /** Whoever drops several blocks asks for one after the other: together they are one step of undo. */
  const moveBlock = (blockId: string, fromPageId: string, toPageId: string) => {
    if (drop?.fromPageId === fromPageId && drop.toPageId === toPageId) {
      drop.blockIds.push(blockId);
      return;
    }
    const blockIds = [blockId];
    drop = { blockIds, fromPageId, toPageId };
    queueMicrotask(() => {
      drop = null;
      withMoveActions((code) => code.moveBlocks(screen, blockIds, fromPageId, toPageId));
    });
  };

  /** What people do in a page, whichever way it comes, is undone alike and tells of what it took away. */
  const edit = (change: (current: Workspace) => PageChange) => {
    const before = workspace();
    const trashed = store.update(change, { history: "edit" });
    const [after, latestEdit] = [workspace(), store.latestEdit];
    if (!trashed || after === before) return;
    if (undoOffers.part) return undoOffers.part.tellOfLoss(screen, before, after, trashed);
    undoOffers.fetch().then(
      (code) => store.latestEdit === latestEdit && code.tellOfLoss(screen, before, after, trashed),
      () => {},
    );
  };

  const openNewPage = (pageId: string) => {
    navigation.setSelectedPage(pageId);
    selectTitle();
  };
  /** Answers the new page's id, or an empty text when the person may only look. */
  const createPage = (parentId: string | null = null, title = "", open = true): string => {
    if (guardReadOnly()) return "";
    const page = pageOperations.newPage(parentId, title);
    store.update((current) => pageOperations.addPages(current, [page]));
    if (open) openNewPage(page.id);
    return page.id;
  };

  return {
    createPage,
    openNewPage,
    /** Makes a page below the selected one, which opens once the editor that asked has linked to it. */
    createSubpage: (open: boolean, title?: string): string => {
      const pageId = createPage(selectedId(), title, false);
      if (pageId && open) queueMicrotask(() => openNewPage(pageId));
      return pageId;
    },

    updatePage: (page: Page) => edit((current) => changePage(current, page.id, () => page)),
    renamePage: (pageId: string, title: string) =>
      store.update((current) => pageOperations.renamePage(current, pageId, title)),
    toggleFavorite: (id = selectedId()) =>
      store.update((current) => pageOperations.toggleFavorite(current, id)),
    movePage: (pageId: string, parentId: string | null, beforeId?: string) =>
      withMoveActions((code) => code.movePageTo(screen, pageId, parentId, beforeId)),
    openPageMove: (pageId = selectedId()) => {
      if (!guardReadOnly()) memory.set({ overlay: { kind: "move-page", pageId } });
    },

    trashPage: (pageId = selectedId()) => {
      const page = pages()[pageId];
      if (guardReadOnly() || !page) return;
      // Whoever looks at it, or below it, goes on above it; everybody else stays where they are.
      if (isWithin(pages(), selectedId(), pageId)) {
        const next = pages()[page.parentId ?? ""] ?? topLevelPages(workspace()).find((root) => root !== page);
        navigation.replacePage(next?.id ?? "");
      }
      store.update((current) => trash.moveToTrash(current, pageId));
      showToast(`Moved “${titleOf(page)}” to Trash`, "success", {
        label: "Restore",
        run: () => restorePage(pageId),
      });
    },
    restorePage,
    deletePageForever: (pageId: string) => store.update((current) => trash.deleteForever(current, pageId)),
    emptyTrash: () => store.update(trash.emptyTrash),

    duplicatePage: (pageId = selectedId()) => {
      if (guardReadOnly()) return;
      const copy = store.update((current) => pageOperations.duplicatePage(current, pageId));
      if (!copy) return;
      navigation.setSelectedPage(copy.id);
      showToast("Page duplicated");
    },
    moveBlock,
    updateDatabase: (databaseId: string, change: (database: DatabaseBlock) => DatabaseBlock) =>
      edit((current) => updateDatabase(current, databaseId, change)),
    updateDatabases: (change: (databases: DatabaseEdits) => void) =>
      edit((current) => updateDatabases(current, change)),
    moveDatabase: (databaseId: string) => {
      const page = pageOfDatabase(pages(), databaseId);
      if (!page || guardReadOnly()) return;
      memory.set({ overlay: { kind: "move-database", blockId: databaseId, fromPageId: page.id } });
    },
    /** A block dropped on another page; whoever moves a whole database is asked first. */
    moveBlockToPage: (blockId: string, fromPageId: string, toPageId: string) => {
      const isDatabase = findDatabaseBlock(pages()[fromPageId]?.blocks ?? [], blockId) !== null;
      if (!isDatabase) moveBlock(blockId, fromPageId, toPageId);
      else if (!guardReadOnly()) {
        memory.set({ overlay: { kind: "move-database", blockId, fromPageId, toPageId } });
      }
    },
  };
}
export type PageActions = ReturnType<typeof pageActions>;
