import type { Workspace } from "../../model/records.ts";
import type { CloudSync, SavedSyncState, SyncPerson } from "../../store/syncContract.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { openCloudState } from "./cloudStateFile.ts";
import { openDrafts } from "./draftsFile.ts";
import { mayLackFiles, noteLostFiles } from "./lostFilesMark.ts";
import { ServerCopy } from "./serverCopy.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

/** They bring what dialogs need, which the first screen does without. */
export const personDialogs = lazyCode(() => import("./PersonDialogs.tsx"));
const lostFiles = lazyCode(() => import("./lostFiles.ts"));

const person: SyncPerson = {
  askToTake: async (titles) => (await personDialogs.fetch()).askToTake(titles),
  tellTrashed: (titles) => void personDialogs.fetch().then(({ tellTrashed }) => tellTrashed(titles)),
  tellRestored: () => void personDialogs.fetch().then(({ tellRestored }) => tellRestored()),
};

/** What the workspace store needs to keep a workspace in step with the server. */
export const cloudSync: CloudSync = {
  person,
  createEngine: (options) => {
    const sendFiles = () =>
      lostFiles.fetch().then(
        ({ sendLostFiles }) => void sendLostFiles(options),
        // The next start tries again.
        () => {},
      );
    const tellRestored = () => {
      person.tellRestored();
      noteLostFiles(options.teamId, true);
      void sendFiles();
    };
    if (mayLackFiles(options.teamId)) void sendFiles();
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
