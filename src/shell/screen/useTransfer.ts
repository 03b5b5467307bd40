/*
 * Checks whether a page may leave the open workspace, then loads the transfer code and hands it
 * the page. The check covers the whole subtree, since everything below the page travels with it.
 * Store, file places, trash and workspace switch are passed in, so the loaded code works on the
 * current screen without hooks of its own.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { databasesIn } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import { withDescendants } from "../../model/pageTree.ts";
import type { Page } from "../../model/records.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { useScreen } from "./screenContext.ts";

const transfers = lazyCode(() => import("../../exchange/transfers/transferPage.ts"));

/**
 * A row can be locked on a page that isn't, so the page's own lock doesn't answer for its
 * databases.
 */
const hasLockedRow = ({ blocks }: Page) =>
  databasesIn(blocks).some(({ rows }) => rows.some(({ passwordLocked }) => passwordLocked));

/** Whether a page, or something below it, needs the notes password. */
export const hidesNotes = (pages: PageMap, pageId: string): boolean =>
  withDescendants(pages, pageId).some((page) => isPasswordLocked(pages, page) || hasLockedRow(page));

/** Moves a page with everything below it into another workspace, or copies it there, and opens that workspace. */
export function useTransfer(): (pageId: string, targetId: string, isCopy?: boolean) => void {
  const { store, actions, memory, pages, showToast, guardReadOnly } = useScreen();
  const { user, activeId, switchTo } = useAccount();
  const cloud = useFileStore();
  return (pageId, targetId, isCopy = false) => {
    // Without a signed-in user nothing happens, because the transfer needs the user's id.
    if (!user || guardReadOnly()) return;
    // Where it goes, others may know another notes password.
    if (hidesNotes(pages(), pageId) && !memory.state.notesUnlocked) {
      showToast("This page is locked with your notes password.", "error");
      return;
    }
    // The second callback answers only for code that fails to load; a rejection from transferPage
    // doesn't reach it.
    transfers.fetch().then(
      ({ transferPage }) =>
        transferPage(pageId, targetId, isCopy, {
          userId: user.id,
          workspaceId: activeId,
          store,
          places: { cloud, bridge: desktop() },
          showToast,
          trashPage: actions.trashPage,
          switchTo,
        }),
      () => showToast("This part could not be shown.", "error"),
    );
  };
}
