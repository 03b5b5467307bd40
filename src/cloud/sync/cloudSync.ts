import type { Workspace } from "../../model/records.ts";
import type { CloudSync, SavedSyncState, SyncPerson } from "../../store/syncContract.ts";
import { openCloudState } from "./cloudStateFile.ts";
import { openDrafts } from "./draftsFile.ts";
import { ServerCopy } from "./serverCopy.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

const person: SyncPerson = {
  askToTake: async (titles) => (await import("./PersonDialogs.tsx")).askToTake(titles),
  tellTrashed: (titles) => void import("./PersonDialogs.tsx").then((dialogs) => dialogs.tellTrashed(titles)),
  tellRestored: () => void import("./PersonDialogs.tsx").then((dialogs) => dialogs.tellRestored()),
};

/** What the workspace store needs to keep a workspace in step with the server. */
export const cloudSync: CloudSync = {
  person,
  createEngine: (options) => new TeamSyncEngine({ ...options, person }),
  openDrafts,
  openCloudState,
  draftsSince(state: SavedSyncState, workspace: Workspace) {
    const copy = new ServerCopy();
    copy.restore(state, workspace);
    return copy.drafts(workspace);
  },
};
