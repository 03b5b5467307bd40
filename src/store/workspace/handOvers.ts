import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";

/*
 * What one screen leaves for the next. It lives in memory: whatever nobody takes is gone with the page.
 */

const seeds = new Map<string, Workspace>();

/** Leaves what a new cloud workspace starts with, just before it is opened. */
export function handOverSeedWorkspace(teamId: string, workspace: Workspace): void {
  seeds.set(teamId, workspace);
}

/** The seed, once. */
export function takeSeedWorkspace(teamId: string): Workspace | null {
  const seed = seeds.get(teamId) ?? null;
  seeds.delete(teamId);
  return seed;
}

/** The open workspace that has a copy in the cloud, for work that starts outside its screen. */
export interface OpenWorkspaceHandle {
  teamId: string;
  workspace(): Workspace;
  /** Whether the server has everything. */
  synced(): boolean;
  files(): TeamFileStore | null;
  /** Changes the workspace as one step of undo. */
  apply(change: (workspace: Workspace) => Workspace): void;
  saveNow(): Promise<unknown>;
  /** What only this tab holds of a workspace that lives on the server. */
  unsent(): SyncDraft[];
}

let openHandle: OpenWorkspaceHandle | null = null;

/** Makes a workspace the open one until the answered function is called or another takes its place. */
export function registerOpenWorkspace(handle: OpenWorkspaceHandle): Unsubscribe {
  openHandle = handle;
  return () => {
    if (openHandle === handle) openHandle = null;
  };
}

export function openWorkspaceHandle(): OpenWorkspaceHandle | null {
  return openHandle;
}
