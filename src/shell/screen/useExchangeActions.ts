/*
 * Builds the three actions behind the import and export settings: two run a backup out or in, and
 * the third only opens the Notion overlay. The workspace is read when export is called, not when
 * the hook renders, so the backup holds the state at that moment.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { exportBackup } from "../../exchange/backup/exportBackup.ts";
import { importBackup } from "../../exchange/backup/importBackup.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { desktop } from "../../platform/shell.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import type { ExchangeActions } from "../settings/ImportExportPane.tsx";
import { useScreen } from "./screenContext.ts";

/**
 * Rows carry a lock of their own inside database blocks, so the flags on the pages alone would
 * miss a locked row on an open page.
 */
const hasLocked = (pages: PageMap): boolean =>
  Object.values(pages).some((page) => page.passwordLocked) ||
  [...indexDatabases(pages).values()].some(({ block }) => block.rows.some((row) => row.passwordLocked));

/** Backups of the open workspace, and the way to the import from another program. */
export function useExchangeActions(): ExchangeActions {
  const { store, actions, memory, workspace, showToast, guardReadOnly } = useScreen();
  const { activeTeam, closeDialog } = useAccount();
  const files = useFileStore();
  const unlock = () => {
    closeDialog();
    memory.set({ overlay: { kind: "notes-password", mode: "unlock" } });
  };
  return {
    onExport: async () => {
      // The flag is asked first, so with the notes unlocked no page is searched.
      if (!memory.state.notesUnlocked && hasLocked(workspace().pages)) {
        const why = "Unlock your notes first: a backup holds every page for anybody to read.";
        showToast(why, "error", { label: "Unlock", run: unlock });
        return false;
      }
      return exportBackup(workspace(), { files, bridge: desktop(), showToast });
    },
    // A personal team counts as no team here, just like having no active team.
    onImport: () =>
      importBackup({
        store,
        isTeam: activeTeam !== null && activeTeam.kind !== "personal",
        bridge: desktop(),
        showToast,
        onImported: actions.setSelectedPage,
      }),
    onImportNotion: async () => {
      if (guardReadOnly()) return false;
      closeDialog();
      memory.set({ overlay: { kind: "notion-import" } });
      return true;
    },
  };
}
