import type { Workspace } from "../../model/records.ts";
import type { CloudSync, SavedSyncState, SyncPerson } from "../../store/syncContract.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { openCloudState } from "./cloudStateFile.ts";
import { openDrafts } from "./draftsFile.ts";
import { ServerCopy } from "./serverCopy.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

const dialogs = lazyCode(() => import("./PersonDialogs.tsx"));
const lostFiles = lazyCode(() => import("./lostFiles.ts"));

const person: SyncPerson = {
  askToTake: async (titles) => (await dialogs.fetch()).askToTake(titles),
  tellTrashed: (titles) => void dialogs.fetch().then(({ tellTrashed }) => tellTrashed(titles)),
  tellRestored: () => void dialogs.fetch().then(({ tellRestored }) => tellRestored()),
};

/** What the workspace store needs to keep a workspace in step with the server. */
export const cloudSync: CloudSync = {
  person,
  createEngine: (options) => {
    const tellRestored = () => {
      person.tellRestored();
      void lostFiles.fetch().then(({ sendLostFiles }) => sendLostFiles(options));
    };
    return new TeamSyncEngine({ ...options, person: { ...person, tellRestored } });
  },
  openDrafts,
  openCloudState,
  draftsSince(state: SavedSyncState, workspace: Workspace) {
    const copy = new ServerCopy();
    copy.restore(state, workspace);
    return copy.drafts(workspace);
  },
};
