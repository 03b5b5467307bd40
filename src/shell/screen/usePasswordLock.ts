/*
 * Locks and unlocks single pages or database rows, and hides or reveals all locked notes together.
 * Two states are involved: passwordLocked is written into the workspace through the store, while
 * notesUnlocked lives in the screen memory. Locking by toggle first asks the server whether a
 * notes password exists, and leads to its setup when there is none.
 */
import { errorText } from "../../api/apiError.ts";
import type { NotesLock } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { mapShared } from "../../model/mapShared.ts";
import { changePage } from "../../model/operations/changePages.ts";
import { updateDatabase } from "../../model/operations/databases.ts";
import { parseRowPageId } from "../../model/pageRules.ts";
import type { Page, Row, Workspace } from "../../model/records.ts";
import { useScreen } from "./screenContext.ts";

function withLock(workspace: Workspace, pageId: string, passwordLocked: boolean) {
  // An id that doesn't parse as a row's belongs to a page; a row is changed inside the database
  // that holds it.
  const place = parseRowPageId(pageId);
  if (!place) return changePage(workspace, pageId, (page) => ({ ...page, passwordLocked }));
  const lock = (row: Row) => (row.id === place.rowId ? { ...row, passwordLocked } : row);
  return updateDatabase(workspace, place.databaseId, (database) => ({
    ...database,
    rows: mapShared(database.rows, lock),
  }));
}

/** Pages behind the notes password: locking, opening and hiding them again. */
export function usePasswordLock() {
  const { memory, store, guardReadOnly } = useScreen();
  const { api, notify } = useAccount();

  const setLock = (pageId: string, passwordLocked: boolean) =>
    store.update((workspace) => withLock(workspace, pageId, passwordLocked), { history: "skip" });
  // Goes straight to the store: the read-only guard and the question about the password are in
  // toggle.
  const lockPage = (pageId: string) => setLock(pageId, true);
  /** A row is named by its page id. */
  const toggle = async (page: Pick<Page, "id" | "passwordLocked">) => {
    if (guardReadOnly()) return;
    if (page.passwordLocked) {
      setLock(page.id, false);
      return;
    }
    try {
      const lock = (await api.get("/api/notes-lock")) as NotesLock;
      if (!lock.enabled) {
        // The page is still unlocked at this point, so its id goes along with the setup.
        memory.set({ overlay: { kind: "notes-password", mode: "setup", lockPageId: page.id } });
        return;
      }
      lockPage(page.id);
      // Hides every locked note again, not just this page.
      memory.set({ notesUnlocked: false });
    } catch (error) {
      notify(errorText(error), "error");
    }
  };
  return {
    toggle,
    lockPage,
    lockNow: () => memory.set({ notesUnlocked: false }),
    unlock: () => memory.set({ overlay: { kind: "notes-password", mode: "unlock" } }),
  };
}
