/*
 * Joins a real sync engine to a plain object that stands for the device, so that tests can read
 * what the engine reports. Changes pass through `update`, whether a test or the engine makes them.
 * The device is handed out once its workspace is loaded and the engine started.
 */
import { type TeamServer, type TestPerson, testTeamId } from "../../../server/sync/teamFixture.ts";
import { ApiClient } from "../../api/apiClient.ts";
import type { Workspace } from "../../model/records.ts";
import { workspace as emptyWorkspace } from "../../model/workspaceFixture.ts";
import type { SyncState } from "../../store/syncContract.ts";
import { TeamSyncEngine } from "./syncEngine.ts";

/** A person's device with the engine as it runs in the product, at its real pace. */
export async function openTestDevice(server: TeamServer, person: TestPerson) {
  const device = {
    workspace: emptyWorkspace([]) as Workspace,
    state: "connecting" as SyncState,
    present: [] as string[],
    teamChanges: 0,
    update(change: (workspace: Workspace) => Workspace) {
      device.workspace = change(device.workspace);
      // `engine` is declared further down, so `update` must not be called before its constructor
      // has returned.
      engine.schedulePush(device.workspace);
    },
  };
  const engine = new TeamSyncEngine({
    api: new ApiClient(server.tokens[person]),
    teamId: testTeamId,
    key: null,
    files: () => null,
    host: {
      apply: device.update,
      onState: (state) => {
        device.state = state;
      },
      onPresence: (present) => {
        // Page ids are joined by commas, as in "ann:p1,p2".
        device.present = present.map(({ userId, pageIds }) => `${userId}:${pageIds}`);
      },
      onTeamChanged: () => device.teamChanges++,
      onRemoved() {},
    },
  });
  // What was loaded must be in the workspace before `start` receives it.
  device.workspace = { ...device.workspace, ...(await engine.load()) };
  engine.start(device.workspace);
  return { engine, device };
}
