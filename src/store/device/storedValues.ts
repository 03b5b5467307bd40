import type { Workspace } from "../../model/records.ts";
import { createBrowserStorage } from "./browserStorage.ts";
import type { DeviceStorage } from "./deviceStorage.ts";
import { deleteStoredWorkspace, type MergeStored, StoredWorkspace } from "./storedWorkspace.ts";

let storage: DeviceStorage | undefined;

/** This device's storage: the browser's database, unless a shell has brought its own (`shellStorage.ts`). */
export function deviceStorage(): DeviceStorage {
  storage ??= createBrowserStorage();
  return storage;
}

export function setDeviceStorage(shellStorage: DeviceStorage): void {
  storage = shellStorage;
}

/**
 * A record kept beside the workspaces, under keys such as "<owner>-cloud" or "team_<id>-drafts"; null
 * when there is none. Rejects when there is one that cannot be read.
 */
export async function readStoredValue(key: string): Promise<unknown> {
  return (await deviceStorage().read(key)).value;
}

/** Resolves once the value is written; null deletes it. */
export function writeStoredValue(key: string, value: unknown): Promise<void> {
  return deviceStorage().write(key, value);
}

/** The place of a workspace that is about to be opened; `close` it with the screen. */
export function openStoredWorkspace(
  owner: string,
  merge: MergeStored,
  onNewerForm: () => void,
): StoredWorkspace {
  return new StoredWorkspace(owner, deviceStorage(), merge, onNewerForm);
}

/** This device's notes of an owner, to copy them into a new workspace; null when there are none to read. */
export async function loadPersonalWorkspace(owner: string): Promise<Workspace | null> {
  try {
    return (await readStoredValue(owner)) as Workspace | null;
  } catch {
    return null;
  }
}

/** Deletes a workspace from this device; rejects when that fails. */
export function deleteLocalWorkspace(owner: string): Promise<void> {
  return deleteStoredWorkspace(owner, deviceStorage());
}

/** Keeps the device's notes as they were before they are first joined with the cloud copy. */
export async function backupBeforeCloud(owner: string, workspace: Workspace): Promise<void> {
  try {
    await writeStoredValue(`${owner}-before-cloud`, workspace);
  } catch (error) {
    console.error("Could not keep a backup before joining the cloud copy", error);
  }
}
