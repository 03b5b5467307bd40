/*
 * Turns the store's status into a state and a label for the title bar. Teams go by the sync state,
 * local notes by saving on this device unless their cloud copy is active.
 */
import type { WorkspaceSource } from "../../store/syncContract.ts";
import type { WorkspaceStatus } from "../../store/workspace/workspaceHome.ts";

/** How the title bar says whether everything is safe; nothing for readers, whom the banner tells. */
export function saveStatus(
  status: WorkspaceStatus,
  source: WorkspaceSource,
): { saveState?: string; saveLabel?: string } {
  const isTeam = source.kind === "team";
  // A failed save on this device outranks the sync: even with the cloud active, local notes then
  // name the page that could not be saved.
  const followsSync = isTeam || (status.cloudActive && status.saveState !== "error");
  if (!followsSync) {
    const { saveState, unsavedPage } = status;
    return { saveState, ...(unsavedPage && { saveLabel: `“${unsavedPage}” could not be saved` }) };
  }
  switch (status.syncState) {
    case "offline":
      return { saveState: "offline", saveLabel: isTeam ? "Offline" : "Offline · saved here" };
    case "readonly":
      return status.readOnly ? {} : { saveState: "readonly", saveLabel: "Sync paused" };
    case "error":
      return { saveState: "error", saveLabel: "Sync problem" };
    case "synced":
      return { saveState: "saved", saveLabel: "Synced" };
    // Every other sync state counts as still under way.
    default:
      return { saveState: "saving", saveLabel: "Syncing" };
  }
}
