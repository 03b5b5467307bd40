import { errorText } from "../../api/apiError.ts";
import type { NotesLock } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { changePage } from "../../model/operations/changePages.ts";
import type { Page } from "../../model/records.ts";
import { useScreen } from "./screenContext.ts";

/** Pages behind the notes password: locking, opening and hiding them again. */
export function usePasswordLock() {
  const { memory, store, guardReadOnly } = useScreen();
  const { api, notify } = useAccount();

  const setLock = (pageId: string, passwordLocked: boolean) =>
    store.update((workspace) => changePage(workspace, pageId, (page) => ({ ...page, passwordLocked })), {
      history: "skip",
    });
  const lockPage = (pageId: string) => setLock(pageId, true);
  const toggle = async (page: Page) => {
    if (guardReadOnly()) return;
    if (page.passwordLocked) {
      setLock(page.id, false);
      return;
    }
    try {
      const lock = (await api.get("/api/notes-lock")) as NotesLock;
      if (!lock.enabled) {
        memory.set({ overlay: { kind: "notes-password", mode: "setup", lockPageId: page.id } });
        return;
      }
      lockPage(page.id);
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
