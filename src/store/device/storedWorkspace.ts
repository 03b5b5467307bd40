import { NewerForm } from "../../api/contract/spokenForm.ts";
import { newId } from "../../model/ids.ts";
import type { Workspace } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import { merging } from "../merging.ts";
import { keepEqualParts } from "../workspace/keepEqualParts.ts";
import {
  type DeviceStorage,
  isPartOf,
  type SaveTrail,
  StoredElsewhere,
  type StoredState,
  trailLength,
} from "./deviceStorage.ts";
import { idleMoment } from "./idleMoment.ts";

/**
 * Another tab or window stored the workspace. Merge `incoming` with the open workspace and answer what
 * is open afterwards: `incoming` itself when nothing here differs from `base`, their common state.
 * Parts of `incoming` that did not change are the very objects that this page knows already.
 * `base` is null when this page found nothing stored, and so opened the starter pages.
 */
export type MergeStored = (incoming: Workspace, base: Workspace | null) => Workspace;

/** A state that the device holds or held. */
interface KnownState {
  trail: SaveTrail;
  workspace: Workspace;
  /** False while its write may still fail. */
  sure: boolean;
  /** Puts known states and left ones in order. */
  number: number;
}

/** Every open workspace of this page, so that deleting one can close it for saving first. */
const openWorkspaces = new Set<StoredWorkspace>();

/**
 * The place of one open workspace on the device. It writes only what is not there already, never
 * over a state that this page has not seen, and never back once the workspace was deleted.
 */
export class StoredWorkspace {
  readonly owner: string;
  readonly #storage: DeviceStorage;
  readonly #merge: MergeStored;
  readonly #onNewerForm: () => void;
  readonly #stopListening: Unsubscribe;
  /** The last few known states, newest last; empty until the first load. */
  #known: KnownState[] = [];
  /** What this page kept while it was being left, for the case that others store it first. */
  #left: KnownState[] = [];
  /** Ends when the last of it is safe. */
  #leaving: Promise<void> | undefined;
  /** The last of these that may not be part of the stored state yet. */
  #unjoined: string | undefined;
  #count = 0;
  /** The workspace that the next write takes. */
  #newest: Workspace | null = null;
  #saving: Promise<void> | null = null;
  #receiving: Promise<void> = Promise.resolve();
  #loading = false;
  #changedWhileLoading = false;
  #deleted = false;
  /** In milliseconds: how long the device was at it, without the wait for an idle moment. */
  lastSaveTook = 0;

  /** `onNewerForm` is told when another tab, with a newer Ruvel, has saved what this page cannot read. */
  constructor(owner: string, storage: DeviceStorage, merge: MergeStored, onNewerForm = () => {}) {
    this.owner = owner;
    this.#storage = storage;
    this.#merge = merge;
    this.#onNewerForm = onNewerForm;
    this.#stopListening = storage.onChanged((key, read) => {
      if (key === owner) this.#hear(read);
    });
    openWorkspaces.add(this);
  }

  /** The stored workspace as it is (not migrated), or null when nothing was stored. */
  async load(): Promise<Workspace | null> {
    this.#loading = true;
    try {
      const { value, trail } = await this.#readSettled();
      const workspace = value as Workspace | null;
      this.#known = workspace ? [{ trail, workspace, sure: true, number: this.#count++ }] : [];
      this.#deleted = false;
      return workspace;
    } finally {
      this.#loading = false;
    }
  }

  /** Reads again while other tabs save, and takes over what an older version left. */
  async #readSettled(): Promise<StoredState> {
    this.#changedWhileLoading = false;
    const state = await this.#storage.read(this.owner);
    const adopted = state.value === null && (await this.#storage.adoptOlderWorkspace?.(this.owner));
    return this.#changedWhileLoading || adopted ? this.#readSettled() : state;
  }

  /** Whether the device holds exactly this workspace, so that there is nothing to save. */
  isStored(workspace: Workspace): boolean {
    const latest = this.#known.at(-1);
    return latest?.workspace === workspace && latest.sure;
  }

  /**
   * Resolves once this workspace, or a newer one handed over meanwhile, is on the device. A state
   * that another tab stored first is merged in before.
   */
  save(workspace: Workspace): Promise<void> {
    this.#newest = workspace;
    this.#saving ??= this.#saveNewest();
    return this.#saving;
  }

  async #saveNewest(): Promise<void> {
    try {
      // Also keeps this function from ending before `#saving` is set.
      await (this.#storage.savesBlock ? idleMoment() : null);
      while (this.#newest && !this.isStored(this.#newest)) await this.#write(this.#newest);
    } finally {
      this.#saving = null;
    }
  }

  async #write(workspace: Workspace): Promise<void> {
    this.#refuseWhenDeleted();
    const state = this.#remember(workspace, this.#nextTrail(), false);
    const unjoined = this.#unjoined;
    const start = performance.now();
    try {
      await this.#storage.write(this.owner, workspace, state.trail);
      this.lastSaveTook = performance.now() - start;
      state.sure = true;
      state.trail = state.trail.slice(0, trailLength);
      if (this.#unjoined === unjoined) this.#unjoined = undefined;
    } catch (error) {
      this.#forget(state);
      if (!(error instanceof StoredElsewhere)) throw error;
      const stored = await this.#readWithLeft(() => this.#storage.read(this.owner));
      const known = this.#stateOf(stored.trail[0]);
      if (known) this.#goOnFrom(known);
      else this.#receive(stored);
    }
  }

  /**
   * For a page that is being left or hidden: the workspace is safe when this call returns, or its write
   * has begun, whatever other saves are under way. Resolves once it is safe; a rejection means that it
   * failed.
   */
  async saveNow(workspace: Workspace): Promise<void> {
    if (this.isStored(workspace)) return;
    this.#refuseWhenDeleted();
    const leaving = this.#leave(workspace);
    if (leaving) {
      this.save(workspace).catch((error) =>
        console.error("The last words stay where the page left them", error),
      );
      return leaving;
    }
    this.#newest = workspace;
    const state = this.#remember(workspace, this.#nextTrail(), true);
    try {
      await this.#storage.writeNow(this.owner, workspace, state.trail);
    } catch (error) {
      this.#forget(state);
      throw error;
    }
  }

  #leave(workspace: Workspace): Promise<void> | undefined {
    if (this.#left.at(-1)?.workspace === workspace) return this.#leaving;
    const lastSure = this.#known.findLastIndex((state) => state.sure);
    const since = this.#known[lastSure]?.number ?? -1;
    const known = [...this.#known, ...this.#left].filter(({ number }) => number >= since);
    known.sort((a, b) => a.number - b.number);
    const earlier = lastSure < 0 ? [{ trail: [], workspace: null }, ...known] : known;
    const save = newId("save");
    const leaving = this.#storage.leave?.(this.owner, save, workspace, earlier);
    if (!leaving) return undefined;
    leaving.catch(() => {
      this.#left = this.#left.filter(({ trail }) => trail[0] !== save);
      if (this.#unjoined === save) this.#unjoined = undefined;
    });
    this.#leaving = leaving;
    this.#left = [...this.#left, { trail: [save], workspace, sure: false, number: this.#count++ }].slice(
      -trailLength,
    );
    this.#unjoined = save;
    return leaving;
  }

  /** Ends the listening; a save under way still finishes. */
  close(): void {
    this.#stopListening();
    const forget = () => void openWorkspaces.delete(this);
    if (this.#saving) this.#saving.then(forget, forget);
    else forget();
  }

  /** From now on nothing is written until the workspace is loaded again. */
  async closeForSaving(): Promise<void> {
    this.#deleted = true;
    await this.#saving?.catch(() => {});
  }

  #refuseWhenDeleted(): void {
    if (this.#deleted) throw new Error("This workspace was deleted on this device.");
  }

  #nextTrail(): SaveTrail {
    const trail = this.#known.at(-1)?.trail ?? [];
    // A longer one names what was joined and could not be stored yet.
    return [newId("save"), ...(trail.length > trailLength ? trail : trail.slice(0, trailLength - 1))];
  }

  #remember(workspace: Workspace, trail: SaveTrail, sure: boolean): KnownState {
    const state = { trail, workspace, sure, number: this.#count++ };
    this.#known = [...this.#known, state].slice(-trailLength);
    return state;
  }

  #forget(state: KnownState): void {
    this.#known = this.#known.filter((known) => known !== state);
  }

  /** Another tab's save can be heard of after this page has stored a newer state: then that one is the latest. */
  #goOnFrom(state: KnownState): void {
    state.sure = true;
    state.number = this.#count++;
    this.#known = [...this.#known.filter((known) => known !== state), state];
  }

  /** The known state that a save made, if any. */
  #stateOf(save: string | undefined): KnownState | undefined {
    return [...this.#known, ...this.#left].find((state) => save !== undefined && state.trail[0] === save);
  }

  #hear(read: () => Promise<StoredState>): void {
    if (this.#loading) {
      this.#changedWhileLoading = true;
      return;
    }
    this.#receiving = this.#receiving
      .then(async () => {
        const [latestSave] = await this.#storage.readTrail(this.owner);
        if (!this.#stateOf(latestSave)) this.#receive(await this.#readWithLeft(read));
      })
      .catch((error) => {
        if (error instanceof NewerForm) this.#onNewerForm();
        else console.error("Could not read the notes that another tab saved", error);
      });
  }

  /**
   * Reads a state that holds what this page left, too. Merged with one that does not, the same words would
   * arrive again with whoever joins them, and nothing could tell them from new ones.
   */
  async #readWithLeft(read: () => Promise<StoredState>): Promise<StoredState> {
    let [state] = await Promise.all([read(), merging.fetch()]);
    for (let tries = 0; this.#unjoined && tries < 3; tries++) {
      if (state.trail.includes(this.#unjoined)) this.#unjoined = undefined;
      // Reading joins everything that was left.
      else state = await this.#storage.read(this.owner);
    }
    return state;
  }

  /** Resolves once everything is known here that other tabs have stored by now. */
  catchUp(): Promise<void> {
    this.#hear(() => this.#storage.read(this.owner));
    return this.#receiving;
  }

  #receive({ value, trail }: StoredState): void {
    if (this.#stateOf(trail[0])) return;
    const sure = this.#known.filter((state) => state.sure);
    if (value === null) {
      this.#deleted = sure.length > 0;
      return;
    }
    // Without a trail the saves of all windows were put in order elsewhere: the latest state counts.
    const shared = [...this.#known, ...this.#left]
      .filter((state) => isPartOf(trail, state.trail[0] ?? ""))
      .reduce<KnownState | null>((last, state) => (last && last.number > state.number ? last : state), null);
    const base = shared ?? (trail.length > 0 ? sure[0] : sure.at(-1));
    const incoming = keepEqualParts(sure.at(-1)?.workspace, value as Workspace);
    this.#remember(incoming, trail, true);
    this.#newest = this.#merge(incoming, base?.workspace ?? null);
  }
}

/** Deletes a workspace from this device; screens that still show it can no longer write it back. */
export async function deleteStoredWorkspace(owner: string, storage: DeviceStorage): Promise<void> {
  const open = [...openWorkspaces].filter((workspace) => workspace.owner === owner);
  await Promise.all(open.map((workspace) => workspace.closeForSaving()));
  await storage.write(owner, null);
}
