import { changesSince, saveOfWhole, withChanges } from "../../model/merge/patchBeside.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { MediaStore } from "../files/mediaStore.ts";
import { type DeviceStorage, type SaveTrail, StoredElsewhere, type StoredState } from "./deviceStorage.ts";

const operations = [
  "loadWorkspace",
  "trailOf",
  "saveWorkspace",
  "saveChanges",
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
  const storage = new DesktopStorage(bridge);
  return {
    savesBlock: false,
    read: (key) => storage.read(key),
    readTrail: (key) => bridge.trailOf(key),
    write: (key, value, trail) => storage.write(key, value, trail),
    writeNow: (key, value, trail) => storage.writeNow(key, value, trail),
    onChanged: (callback) => bridge.onWorkspaceChanged((key) => callback(key, () => storage.read(key))),
  };
}

/** What this window knows of one value, so that neither it nor the shell hands over the whole again. */
interface KnownValue {
  /** The save by which the shell last stored the whole. */
  wholeSave: string | undefined;
  whole: unknown;
  /** The newest state, and the save that made it. */
  save: string | undefined;
  value: unknown;
}

class DesktopStorage {
  readonly #bridge: StorageBridge;
  readonly #media: MediaStore;
  readonly #known = new Map<string, KnownValue>();
  /** How often each key was saved at once: a save that was still being prepared then comes too late. */
  readonly #savedNow = new Map<string, number>();

  constructor(bridge: StorageBridge) {
    this.#bridge = bridge;
    this.#media = new MediaStore({
      has: (hash) => bridge.hasMedia(hash),
      put: (hash, dataUrl) => bridge.putMedia(hash, dataUrl),
    });
  }

  async read(key: string): Promise<StoredState> {
    const known = this.#known.get(key);
    const values = new Map([
      [known?.wholeSave, known?.whole],
      [known?.save, known?.value],
    ]);
    values.delete(undefined);
    const stored = await this.#bridge.loadWorkspace(key, [...values.keys()] as string[]);
    const { trail, changes } = stored;
    const [save] = trail;
    const wholeSave = saveOfWhole(save, changes);
    const whole = stored.whole === undefined ? values.get(wholeSave) : stored.whole;
    const value = values.get(save) ?? withChanges(whole, save, changes);
    this.#known.set(key, { wholeSave, whole, save, value });
    return { value, trail };
  }

  async write(key: string, value: unknown, trail?: SaveTrail): Promise<void> {
    const before = this.#savedNow.get(key);
    const prepared = await this.#media.prepare(value);
    if (this.#savedNow.get(key) !== before) return;
    if (trail) await this.#writeOn(key, value, prepared, trail);
    else {
      this.#known.delete(key);
      await this.#bridge.saveWorkspace(key, prepared);
    }
  }

  /** Writes a state that goes on from the stored one: what changed, or the whole where that is little more. */
  async #writeOn(key: string, value: unknown, prepared: unknown, trail: SaveTrail): Promise<void> {
    const known = this.#known.get(key);
    const [save = "", last] = trail;
    const changes =
      known?.wholeSave !== undefined && known.whole !== null
        ? changesSince({ save: known.wholeSave, value: this.#media.strip(known.whole) }, save, prepared)
        : null;
    if (!changes) {
      if (!(await this.#bridge.saveWorkspace(key, prepared, trail))) throw new StoredElsewhere();
      this.#known.set(key, { wholeSave: save, whole: value, save, value });
      return;
    }
    if (await this.#bridge.saveChanges(key, changes, trail)) {
      this.#known.set(key, { wholeSave: changes.whole, whole: known?.whole, save, value });
      return;
    }
    // In quiet moments the shell joins what changed with the whole, which then goes by another save.
    const stored = await this.read(key);
    const isOtherWhole = this.#known.get(key)?.wholeSave !== changes.whole;
    if (stored.trail[0] !== last || !isOtherWhole) throw new StoredElsewhere();
    await this.#writeOn(key, value, prepared, trail);
  }

  async writeNow(key: string, value: unknown, trail: SaveTrail): Promise<void> {
    const isSafe = this.#bridge.saveWorkspaceNow(key, this.#media.strip(value), trail);
    if (!isSafe) throw new Error("The desktop app could not take the last changes");
    this.#savedNow.set(key, (this.#savedNow.get(key) ?? 0) + 1);
    this.#known.set(key, { wholeSave: trail[0], whole: value, save: trail[0], value });
    // Somebody who was asked may have stayed: then it counts whether it was really written.
    const [save] = trail;
    if (save !== undefined && !(await this.#bridge.trailOf(key)).includes(save))
      throw new Error("The desktop app could not write the last changes");
  }
}
