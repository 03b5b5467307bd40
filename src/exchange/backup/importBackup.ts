import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import type { ShowToast } from "../../ui/Notice.tsx";
import { readBackup } from "./readBackup.ts";

interface RestorePlace {
  store: Pick<WorkspaceStore, "update">;
  isTeam: boolean;
  bridge: Partial<DesktopBridge> | undefined;
  showToast: ShowToast;
  /** Opens the first page; an empty text when there is none. */
  onImported(pageId: string): void;
}

/**
 * Puts a backup that the person picks in the place of the open workspace, in one step that can be undone.
 * Answers whether that happened.
 */
export async function importBackup({
  store,
  isTeam,
  bridge,
  showToast,
  onImported,
}: RestorePlace): Promise<boolean> {
  if (isTeam) {
    showToast("Import replaces everything, so it is only available in your personal workspace", "error");
    return false;
  }
  if (!bridge?.importWorkspace) {
    showToast("Import is available in the desktop app", "error");
    return false;
  }
  try {
    const { canceled, workspace: file } = await bridge.importWorkspace();
    if (canceled || !file) return false;
    const backup = readBackup(file);
    if (!backup) throw new Error("No workspace in it");
    const refusal = store.update((current) => ({ ...backup, name: backup.name || current.name }), {
      by: "import",
    });
    if (refusal) {
      showToast(refusal.message, "error");
      return false;
    }
    onImported(backup.rootPageIds[0] ?? "");
    showToast("Workspace imported");
    return true;
  } catch (error) {
    console.error("Could not read the backup", error);
    showToast("That file is not a valid Ruvel backup", "error");
    return false;
  }
}
