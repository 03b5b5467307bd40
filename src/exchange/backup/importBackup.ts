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

/** Puts a backup that the person picks in the place of the open workspace, in one step that can be undone. */
export async function importBackup({
  store,
  isTeam,
  bridge,
  showToast,
  onImported,
}: RestorePlace): Promise<void> {
  if (isTeam) {
    showToast("Import replaces everything, so it is only available in your personal workspace", "error");
    return;
  }
  if (!bridge?.importWorkspace) {
    showToast("Import is available in the desktop app", "error");
    return;
  }
  try {
    const { canceled, workspace: file } = await bridge.importWorkspace();
    if (canceled || !file) return;
    const backup = readBackup(file);
    if (!backup) throw new Error("No workspace in it");
    const refusal = store.update((current) => ({ ...backup, name: backup.name || current.name }), {
      by: "import",
    });
    if (refusal) return showToast(refusal.message, "error");
    onImported(backup.rootPageIds[0] ?? "");
    showToast("Workspace imported");
  } catch (error) {
    console.error("Could not read the backup", error);
    showToast("That file is not a valid Ruvel backup", "error");
  }
}
