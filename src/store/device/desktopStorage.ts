import { changesSince, saveOfWhole, withChanges } from "../../model/merge/patchBeside.ts";
import type { Workspace } from "../../model/records.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import type { LeftWords } from "../../platform/leftWords.ts";
import { MediaStore } from "../files/mediaStore.ts";
import { merging } from "../merging.ts";
import {
  type DeviceStorage,
  type EarlierState,
  type SaveTrail,
  StoredElsewhere,
  type StoredState,
  trailLength,
} from "./deviceStorage.ts";
import { joinLastWords, packLastWords } from "./lastWords.ts";

const operations = [
  "loadWorkspace",
  "trailOf",
  "saveWorkspace",
  "saveChanges",
  "leaveWords",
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
    leave: (key, save, workspace, earlier) => storage.leave(key, save, workspace, earlier),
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
  /** Saves by which this window left words, by key. If it stays, its next write holds all of that and more. */
  readonly #ownWords = new Map<string, readonly string[]>();
  /** Words that nothing could be made of. */
  readonly #unreadable = new Set<string>();

  constructor(bridge: StorageBridge) {
    this.#bridge = bridge;
    this.#media = new MediaStore({
      has: (hash) => bridge.hasMedia(hash),
      put: (hash, dataUrl) => bridge.putMedia(hash, dataUrl),
    });
  }

  /** The stored value with what closing windows left. Somebody may have saved since: then nobody has seen this yet. */
  async read(key: string): Promise<StoredState> {
    const [stored, left] = await this.#readStored(key);
    if (left.every(({ save }) => this.#unreadable.has(save))) return stored;
    await merging.fetch();
    const joined = joinLastWords(stored, left, this.#unreadable);
    if (joined === stored) return stored;
    try {
      // The program looks for the stored state behind all names of words that were joined with it.
      await this.write(key, joined.value, joined.trail);
    } catch (error) {
      if (error instanceof StoredElsewhere) return this.read(key);
      // It is part of the next save here, and stays where it was until then.
      console.error("What another window left could not be stored yet", error);
      return joined;
    }
    return { value: joined.value, trail: joined.trail.slice(0, trailLength) };
  }

  async #readStored(key: string): Promise<[StoredState, readonly LeftWords[]]> {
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
    this.#forgetWords(key, trail);
    return [{ value, trail }, stored.left ?? []];
  }

  async write(key: string, value: unknown, trail?: SaveTrail): Promise<void> {
    const before = this.#savedNow.get(key);
    // What is left while this write waits is newer than its value.
    const own = this.#wordsOf(key).filter((save) => !trail?.includes(save));
    const prepared = await this.#media.prepare(value);
    if (this.#savedNow.get(key) !== before) return;
    if (trail) {
      await this.#writeOn(key, value, prepared, trail.toSpliced(1, 0, ...own));
      this.#forgetWords(key, [...own, ...trail]);
    } else {
      this.#known.delete(key);
      await this.#bridge.saveWorkspace(key, prepared);
    }
  }

  /** Writes a state that goes on from the stored one: what changed, or the whole where that is little more. */
  async #writeOn(key: string, value: unknown, prepared: unknown, trail: SaveTrail): Promise<void> {
    const known = this.#known.get(key);
    const [save = ""] = trail;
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
    const [stored] = await this.#readStored(key);
    const isOtherWhole = this.#known.get(key)?.wholeSave !== changes.whole;
    if (trail.indexOf(stored.trail[0] ?? "") < 1 || !isOtherWhole) throw new StoredElsewhere();
    await this.#writeOn(key, value, prepared, trail);
  }

  #wordsOf(key: string): readonly string[] {
    return this.#ownWords.get(key) ?? [];
  }

  /** For words that are part of what is stored, or were never taken. */
  #forgetWords(key: string, saves: readonly string[]): void {
    const left = this.#wordsOf(key).filter((save) => !saves.includes(save));
    this.#ownWords.set(key, left);
  }

  async leave(
    key: string,
    save: string,
    workspace: Workspace,
    earlier: readonly EarlierState[],
  ): Promise<void> {
    const strip = <Value>(value: Value) => this.#media.strip(value);
    const states = earlier.map((state) => ({ ...state, workspace: strip(state.workspace) }));
    const { text } = packLastWords(key, save, strip(workspace), states);
    if (!this.#bridge.leaveWords(key, { save, text }))
      throw new Error("The desktop app could not take the last changes");
    this.#ownWords.set(key, [...this.#wordsOf(key), save]);
    // Somebody who was asked may have stayed: then it counts whether it was really written.
    if ((await this.#bridge.trailOf(key)).includes(save)) return;
    this.#forgetWords(key, [save]);
    throw new Error("The desktop app could not write the last changes");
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
