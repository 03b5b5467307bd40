/*
 * Shows the version dialog for the selected page, or for one row presented as a page, and carries
 * out a restore. Versions belong to the page as a whole: for a row, the dialog picks the row out
 * of each page state, and a restore writes just that row back. The present state is saved as a
 * version before the change is made, and an undo is offered afterwards.
 */
import { rowAsPage } from "../../model/blocks/databases.ts";
import { findPage, pageIn } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Page } from "../../model/records.ts";
import { savePageVersion } from "../../pages/history/pageVersions.ts";
import { restorePageVersion, restoreRowVersion } from "../../pages/history/restoreVersion.ts";
import { VersionHistoryDialog } from "../../pages/history/VersionHistoryDialog.tsx";
import type { RowPlace } from "../../pages/view/pageViewProps.ts";
import { useWorkspace, useWorkspaceStatus } from "../../store/workspace/useWorkspace.ts";
import { offerUndo } from "./actions/offerUndo.ts";
import { rowOn } from "./rowOn.ts";
import { useScreen, useSelectedPageId } from "./screenContext.ts";
import { useHistoryScope } from "./useHistoryScope.ts";

/** Earlier versions of the selected page, or of a row on it. */
export function OpenHistory({ row }: { row?: RowPlace }) {
  const screen = useScreen();
  const { actions, store, pages, guardReadOnly } = screen;
  const { readOnly } = useWorkspaceStatus(store);
  const scope = useHistoryScope();
  const pageId = useSelectedPageId();
  const page = useWorkspace((workspace) => pageIn(workspace, pageId));
  const shown = page && (row ? rowAsPage(page, row.databaseId, row.rowId) : page);
  // Comes after all the hooks, whose order React needs to be the same on each render. It also
  // covers a row that can no longer be turned into a page.
  if (!scope || !page || !shown) return null;
  // A row has a lock of its own, and that of its page does not count.
  const { locked = false } = (row ? rowOn(page, row) : page) ?? {};

  // The page is read anew through pages(), since it may have changed or gone while the dialog was
  // open. In that case, or when guardReadOnly stops the change, the dialog is closed and nothing
  // is written.
  const restore = (state: Page) => {
    actions.closeOverlay();
    const present = findPage(pages(), pageId);
    if (guardReadOnly() || !present) return;
    // A password-locked page is not saved as a version here. The save is not awaited: if it fails,
    // the error is logged and the restore goes on regardless.
    if (!isPasswordLocked(pages(), present)) {
      savePageVersion(scope, present).catch((error: unknown) => {
        console.error("Could not keep a page version", error);
      });
    }
    const isRestored = store.update(
      (workspace) =>
        row ? restoreRowVersion(workspace, pageId, row, state) : restorePageVersion(workspace, pageId, state),
      { history: "record" },
    );
    if (isRestored) offerUndo(screen, "Version restored");
  };

  return (
    <VersionHistoryDialog
      page={shown}
      scope={scope}
      readOnly={readOnly || locked}
      pick={
        row &&
        // Of a row that needed the notes password then, only the values were kept.
        ((state) => (rowOn(state, row)?.passwordLocked ? null : rowAsPage(state, row.databaseId, row.rowId)))
      }
      onRestore={restore}
      onClose={actions.closeOverlay}
    />
  );
}
