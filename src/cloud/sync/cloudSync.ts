import type { Workspace } from "../../model/records.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";
import type { CloudSync, SavedSyncState, SyncPerson } from "../../store/syncContract.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { openDrafts } from "./draftsFile.ts";
import { ServerCopy } from "./serverCopy.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

/** They bring what dialogs need, which the first screen does without. */
export const personDialogs = lazyCode(() => import("./PersonDialogs.tsx"));
/** Only private notes have it. */
const cloudState = lazyCode(() => import("./cloudStateFile.ts"), { isUrgent: true, texts: "none" });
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
    const lacksFiles = `norvi-lost-files:${options.teamId}`;
    const sendFiles = async () => {
      const { sendLostFiles } = await lostFiles.fetch();
      if (await sendLostFiles(options)) removeLocalEntry(lacksFiles);
    };
    // What does not come to its end goes on when the workspace is opened next.
    const trySending = () => void sendFiles().catch(() => {});
    const tellRestored = () => {
      person.tellRestored();
      keepLocalEntry(lacksFiles, "1");
      trySending();
    };
    if (readLocalEntry(lacksFiles)) trySending();
    return new TeamSyncEngine({ ...options, person: { ...person, tellRestored } });
  },
  openDrafts,
  openCloudState: async (owner, teamId) => (await cloudState.fetch()).openCloudState(owner, teamId),
  draftsSince(state: SavedSyncState, workspace: Workspace) {
    const copy = new ServerCopy();
    copy.restore(state, workspace);
    return copy.drafts(workspace);
  },
};
