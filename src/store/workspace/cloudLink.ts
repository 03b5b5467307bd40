import { ApiError } from "../../api/apiError.ts";
import { mergeLocalIntoCloud, type WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { backupBeforeCloud } from "../device/storedValues.ts";
import { isStarterWorkspace, setStarterFlag } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import type { CloudSource, CloudSync, SyncEngine } from "../syncContract.ts";
import type { HomeHost } from "./workspaceHome.ts";

const cloudRetryMs = 15_000;
/**
 * After this much calm the device keeps what it knows of the server. Soon: by an older state the next
 * start could not tell words of other devices in the same line from those written here.
 */
const calmMs = 400;
/** It is as large as all notes together, so the rest between two saves grows with the time one takes. */
const restPerSave = 20;
const longestRestMs = 20_000;

interface LinkOptions {
  owner: string;
  files(): TeamFileStore | null;
  sync: CloudSync;
  host: HomeHost;
  /** Saves the workspace on the device, and with it the state of the link. */
  save(): void;
}

/** The bond between the notes on this device and the person's encrypted copy in the cloud. */
export class CloudLink {
  #source: CloudSource;
  readonly #options: LinkOptions;
  /** Present once the two are joined. */
  #engine: SyncEngine | null = null;
  #hasEnded = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #savedRevision = -1;
  /** The next state is not saved before this moment. */
  #restsUntil = 0;
  #isStateDue = true;

  constructor(source: CloudSource, options: LinkOptions) {
    this.#source = source;
    this.#options = options;
    options.host.report({ cloudActive: true, syncState: "connecting", syncDetail: undefined });
    void this.#join();
  }

  get source(): CloudSource {
    return this.#source;
  }

  #createEngine(): SyncEngine {
    const { files, sync, host, save } = this.#options;
    const { api, team, key } = this.#source;
    return sync.createEngine({
      api,
      teamId: team.id,
      files,
      key,
      host: {
        apply: (change) => {
          if (!this.#hasEnded) host.applyRemote(change);
        },
        onState: (syncState, syncDetail) => {
          if (this.#hasEnded) return;
          host.report({ syncState, syncDetail });
          if (syncState !== "synced") return;
          clearTimeout(this.#timer);
          const rest = this.#restsUntil - Date.now();
          this.#timer = setTimeout(
            () => {
              this.#isStateDue = true;
              save();
            },
            Math.max(calmMs, rest),
          );
        },
        onTeamChanged: () => this.#source.onTeamChanged(),
        onRemoved: () => this.#source.onRemoved(),
      },
    });
  }

  /** Tries until the first exchange with the server has succeeded; the device keeps saving meanwhile. */
  async #join(): Promise<void> {
    const engine = this.#createEngine();
    try {
      await this.#meet(engine);
    } catch (error) {
      engine.dispose();
      if (this.#hasEnded) return;
      console.error("The cloud copy could not be read yet", error);
      this.#options.host.report({ syncState: "offline", syncDetail: undefined });
      if (error instanceof ApiError && error.status === 404) this.#source.onRemoved();
      else this.#timer = setTimeout(() => void this.#join(), cloudRetryMs);
      return;
    }
    const workspace = this.#options.host.current();
    if (this.#hasEnded || !workspace) return engine.dispose();
    this.#engine = engine;
    engine.setWritable(this.#source.team.canWrite);
    engine.start(workspace);
    this.#options.save();
  }

  async #meet(engine: SyncEngine): Promise<void> {
    const { owner, sync, host } = this.#options;
    const state = await sync.loadCloudState(owner, this.#source.team.id);
    const workspace = host.current();
    if (this.#hasEnded || !workspace) return;
    if (state && engine.resume(state, workspace)) return;

    const cloud = await engine.load();
    if (this.#hasEnded) return;
    if (state) {
      // The two have met before: only what this device changed since then is new.
      host.applyRemote((device) => withPages(device, engine.replay(cloud, sync.draftsSince(state, device))));
      return;
    }
    if (isStarterWorkspace(owner) && !cloud.empty) {
      host.applyRemote((device) => withPages(device, cloud));
    } else {
      void backupBeforeCloud(owner, workspace);
      host.applyRemote((device) => mergeLocalIntoCloud(device, cloud));
    }
    setStarterFlag(owner, false);
  }

  changed(workspace: Workspace, savedElsewhere: boolean): void {
    this.#engine?.schedulePush(workspace, savedElsewhere);
  }

  /** Takes the new record of the same workspace. */
  update(source: CloudSource): void {
    const { team } = this.#source;
    this.#source = source;
    if (source.team !== team) this.#engine?.setWritable(source.team.canWrite);
  }

  /**
   * Keeps what the engine knows of the server beside the workspace, which must have been saved first: a
   * state older than the workspace is safe, a newer one would undo what others wrote. Answers what to
   * run after the save.
   */
  prepareState(): (() => Promise<void>) | null {
    const engine = this.#engine;
    if (!engine || !this.#isStateDue || engine.revision === this.#savedRevision) return null;
    const { revision } = engine;
    const state = engine.exportState();
    return async () => {
      const begun = Date.now();
      await this.#options.sync.saveCloudState(this.#options.owner, state);
      const ended = Date.now();
      this.#savedRevision = revision;
      this.#restsUntil = ended + Math.min(longestRestMs, (ended - begun) * restPerSave);
      this.#isStateDue = false;
    };
  }

  /** The page may end at any moment, and the workspace was handed to its save just before. */
  leave(): void {
    const engine = this.#engine;
    if (!engine || engine.revision === this.#savedRevision) return;
    this.#savedRevision = engine.revision;
    this.#options.sync.saveCloudState(this.#options.owner, engine.exportState(), true).catch((error) => {
      this.#savedRevision = -1;
      console.error("Could not save the sync state while leaving", error);
    });
  }

  /** Whether the server has everything after another try. */
  async flush(): Promise<boolean> {
    if (!this.#engine) return true;
    await this.#engine.flush();
    return !this.#engine.hasPending();
  }

  end(): void {
    this.#hasEnded = true;
    clearTimeout(this.#timer);
    this.#engine?.dispose();
    this.#options.host.report({ cloudActive: false });
  }
}

function withPages(device: Workspace, { pages, rootPageIds, trash }: WorkspaceLoad): Workspace {
  return { ...device, pages, rootPageIds, trash };
}
