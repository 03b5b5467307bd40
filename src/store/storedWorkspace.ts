import { newId } from "../model/ids.ts";
import type { Workspace } from "../model/records.ts";
import type { Unsubscribe } from "../platform/desktopBridge.ts";
import { type DeviceStorage, type SaveMarks, StoredElsewhere, type StoredState } from "./deviceStorage.ts";
import { idleMoment } from "./idleMoment.ts";
import { keepEqualParts } from "./keepEqualParts.ts";

/**
 * Another tab or window stored the workspace. Merge `incoming` with the open workspace and answer what
 * is open afterwards: `incoming` itself when nothing here differs from `base`, their common state.
 * Parts of `incoming` that did not change are the very objects that this page knows already.
 * `base` is null when this page found nothing stored, and so opened the starter pages.
 */
export type MergeStored = (incoming: Workspace, base: Workspace | null) => Workspace;

/** A state that the device holds or held. */
interface KnownState {
  mark: string;
  workspace: Workspace;
  /** False while its write may still fail. */
  sure: boolean;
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
  readonly #stopListening: Unsubscribe;
  /** The last few known states, newest last; empty until the first load. */
  #known: KnownState[] = [];
  /** The workspace that the next write takes. */
  #newest: Workspace | null = null;
  #saving: Promise<void> | null = null;
  #receiving: Promise<void> = Promise.resolve();
  #loading = false;
  #changedWhileLoading = false;
  #deleted = false;

  constructor(owner: string, storage: DeviceStorage, merge: MergeStored) {
    this.owner = owner;
    this.#storage = storage;
    this.#merge = merge;
    this.#stopListening = storage.onChanged((key, read) => {
      if (key === owner) this.#hear(read);
    });
    openWorkspaces.add(this);
  }

  /** The stored workspace as it is (not migrated), or null when nothing was stored. */
  async load(): Promise<Workspace | null> {
    this.#loading = true;
    try {
      const { value, mark } = await this.#readSettled();
      const workspace = value as Workspace | null;
      this.#known = workspace ? [{ mark, workspace, sure: true }] : [];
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
    const state = this.#remember(workspace, newId("save"), false);
    try {
      await this.#storage.write(this.owner, workspace, state.marks);
      state.known.sure = true;
    } catch (error) {
      this.#forget(state.known);
      if (!(error instanceof StoredElsewhere)) throw error;
      this.#receive(await this.#storage.read(this.owner));
    }
  }

  /**
   * For a page that is being left or hidden: the write begins within this call, whatever other saves
   * are under way. A rejection means that it failed.
   */
  async saveNow(workspace: Workspace): Promise<void> {
    if (this.isStored(workspace)) return;
    this.#refuseWhenDeleted();
    this.#newest = workspace;
    const state = this.#remember(workspace, newId("save"), true);
    try {
      await this.#storage.writeNow(this.owner, workspace, state.marks);
    } catch (error) {
      this.#forget(state.known);
      throw error;
    }
  }

  /** Ends the listening; a save under way still finishes. */
  close(): void {
    this.#stopListening();
    openWorkspaces.delete(this);
  }

  /** From now on nothing is written until the workspace is loaded again. */
  async closeForSaving(): Promise<void> {
    this.#deleted = true;
    await this.#saving?.catch(() => {});
  }

  #refuseWhenDeleted(): void {
    if (this.#deleted) throw new Error("This workspace was deleted on this device.");
  }

  /** Adds the newest state, and says which one it follows. */
  #remember(workspace: Workspace, mark: string, sure: boolean): { known: KnownState; marks: SaveMarks } {
    const from = this.#known.at(-1)?.mark ?? "";
    const known = { mark, workspace, sure };
    this.#known = [...this.#known.slice(-3), known];
    return { known, marks: { mark, from } };
  }

  #forget(state: KnownState): void {
    this.#known = this.#known.filter((known) => known !== state);
  }

  #knows(mark: string): boolean {
    return mark !== "" && this.#known.some((state) => state.mark === mark);
  }

  #hear(read: () => Promise<StoredState>): void {
    if (this.#loading) {
      this.#changedWhileLoading = true;
      return;
    }
    this.#receiving = this.#receiving
      .then(async () => {
        if (!this.#knows(await this.#storage.readMark(this.owner))) this.#receive(await read());
      })
      .catch((error) => console.error("Could not read the notes that another tab saved", error));
  }

  #receive({ value, mark, from }: StoredState): void {
    if (this.#knows(mark)) return;
    if (value === null) {
      this.#deleted = true;
      return;
    }
    const latest = this.#known.findLast((state) => state.sure);
    const base = this.#known.find((state) => from !== "" && state.mark === from) ?? latest;
    const incoming = keepEqualParts(latest?.workspace, value as Workspace);
    this.#remember(incoming, mark, true);
    this.#newest = this.#merge(incoming, base?.workspace ?? null);
  }
}

/** Deletes a workspace from this device; screens that still show it can no longer write it back. */
export async function deleteStoredWorkspace(owner: string, storage: DeviceStorage): Promise<void> {
  const open = [...openWorkspaces].filter((workspace) => workspace.owner === owner);
  await Promise.all(open.map((workspace) => workspace.closeForSaving()));
  await storage.write(owner, null);
}
