import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { waitingWorkspaces } from "../../cloud/sync/waitingWorkspaces.ts";
import { recallNotesKey } from "../../cloud/vault/notesKeyCache.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";
import { cloudSync } from "../screen/cloudSync.ts";
import { createSourceFiles } from "../screen/useSourceFiles.ts";
import { workspaceSource } from "./workspaceSource.ts";

/** A connection that gives no answer leaves the rest to the next try. */
const longestSending = 60_000;

/**
 * Sends what was written in workspaces that are no longer on screen: else a page moved out of a team without a
 * connection would stay there, for everybody, until its mover opens that team again.
 */
export async function sendWaiting(
  account: AccountContextValue,
  userId: string,
  signal: AbortSignal,
): Promise<void> {
  const { teams, activeTeam, activeSpace, cloudTeam } = account;
  const onScreen = activeTeam ?? (activeSpace ? null : cloudTeam);
  const waiting = new Set(waitingWorkspaces(userId));
  const left = teams.filter((team) => waiting.has(team.id) && team.id !== onScreen?.id);
  if (left.length === 0) return;
  const send = async () => {
    const key = await recallNotesKey(userId);
    for (const team of left) {
      const activeTeam = team.id === cloudTeam?.id ? null : team;
      const source = workspaceSource({ ...account, activeTeam, activeSpace: null }, userId, key);
      const { team: sealed = team } = source.kind === "team" ? source : (source.cloud ?? {});
      if (!signal.aborted && (key || !sealed.encrypted)) await openUntilSent(source, signal);
    }
  };
  // One tab does it for all.
  if (!navigator.locks) return send();
  await navigator.locks.request("norvi-send-waiting", { ifAvailable: true }, (lock) => lock && send());
}

/** Opens a workspace without a screen until the server has everything, or cannot take it now. */
async function openUntilSent(source: WorkspaceSource, signal: AbortSignal): Promise<void> {
  const files = createSourceFiles(source);
  const store = new WorkspaceStore(source, files, cloudSync);
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, longestSending);
    const end = () => {
      clearTimeout(timer);
      resolve();
    };
    signal.addEventListener("abort", end);
    store.subscribe(() => {
      const { loading, loadError, syncState } = store.status;
      const isUnderWay = loading || syncState === "connecting" || syncState === "syncing";
      if (loadError !== null || !isUnderWay) end();
    });
    store.open();
  });
  store.close();
  files?.dispose();
}
