import type { Workspace } from "../../model/records.ts";
import { idleMoment } from "../../store/device/idleMoment.ts";
import { deviceStorage, readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";
import type { CloudSync, SavedSyncState } from "../../store/syncContract.ts";
import { openDrafts } from "./draftsFile.ts";
import { ServerCopy } from "./serverCopy.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

const stateKey = (owner: string) => `${owner}-cloud`;

/** What the workspace store needs to keep a workspace in step with the server. */
export const cloudSync: CloudSync = {
  createEngine: (options) => new TeamSyncEngine(options),
  openDrafts,
  async loadCloudState(owner, teamId) {
    try {
      const state = (await readStoredValue(stateKey(owner))) as SavedSyncState | null;
      return state?.teamId === teamId ? state : null;
    } catch (error) {
      console.error("The state of the cloud copy could not be read; everything is loaded", error);
      return null;
    }
  },
  async saveCloudState(owner, state, leaving = false) {
    if (leaving) return deviceStorage().writeNow(stateKey(owner), state, []);
    // The browser copies all of it in one go: never between two keys.
    await idleMoment();
    await writeStoredValue(stateKey(owner), state);
  },
  draftsSince(state: SavedSyncState, workspace: Workspace) {
    const copy = new ServerCopy();
    copy.restore(state, workspace);
    return copy.drafts(workspace);
  },
};
