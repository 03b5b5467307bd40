import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { MediaStore } from "../files/mediaStore.ts";
import type { DeviceStorage, StoredState } from "./deviceStorage.ts";

const operations = [
  "loadWorkspace",
  "saveWorkspace",
  "saveWorkspaceNow",
  "onWorkspaceChanged",
  "hasMedia",
  "putMedia",
] as const;
type StorageBridge = Pick<DesktopBridge, (typeof operations)[number]>;

/** Whether the shell stores workspaces; its operations for that come together. */
export function storesWorkspaces(bridge: Partial<DesktopBridge> | undefined): bridge is StorageBridge {
  return bridge !== undefined && operations.every((operation) => bridge[operation] !== undefined);
}

/** Keeps values with the desktop shell, which orders the saves of all its windows. */
export function createDesktopStorage(bridge: StorageBridge): DeviceStorage {
  const media = new MediaStore({
    has: (hash) => bridge.hasMedia(hash),
    put: (hash, dataUrl) => bridge.putMedia(hash, dataUrl),
  });
  /** How often each key was saved at once: a save that was still being prepared then comes too late. */
  const savedNow = new Map<string, number>();
  const state = (value: unknown): StoredState => ({ value, trail: [] });
  return {
    savesBlock: false,
    read: async (key) => state(await bridge.loadWorkspace(key)),
    readTrail: async () => [],
    async write(key, value) {
      const before = savedNow.get(key);
      const prepared = await media.prepare(value);
      if (savedNow.get(key) === before) await bridge.saveWorkspace(key, prepared);
    },
    async writeNow(key, value) {
      const isSafe = bridge.saveWorkspaceNow(key, media.strip(value));
      if (!isSafe) throw new Error("The desktop app could not take the last changes");
      savedNow.set(key, (savedNow.get(key) ?? 0) + 1);
    },
    onChanged: (callback) =>
      bridge.onWorkspaceChanged((key, data) => callback(key, () => Promise.resolve(state(data)))),
  };
}
