import { ApiError } from "../../api/apiError.ts";
import type { WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { lazyCode } from "../../ui/lazyPart.tsx";
import { backupBeforeCloud } from "../device/storedValues.ts";
import { TabTurn } from "../device/tabTurn.ts";
import { isStarterWorkspace, setStarterFlag } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import { merging } from "../merging.ts";
import type {
  CloudSource,
  CloudStateFile,
  CloudSync,
  CloudSyncSource,
  SyncEngine,
  SyncState,
} from "../syncContract.ts";
import type { HomeHost } from "./workspaceHome.ts";

/** For the day on which a device and its copy in the cloud meet first. */
const firstMeeting = lazyCode(() => import("../../model/merge/mergeLocalIntoCloud.ts"), {
  texts: "starter",
});

const cloudRetryMs = 15_000;
/** After this much calm the device keeps what it knows of the server, also when nothing was written here. */
const calmMs = 400;

interface LinkOptions {
  owner: string;
  files(): TeamFileStore | null;
  sync: CloudSyncSource;
  host: HomeHost;
  /** Saves the workspace on the device, and with it the state of the link. */
  save(): void;
  /** Does so at once, for another tab that goes on from there. */
  leave(): void;
  /** Brings in what other tabs saved. */
  catchUp(): Promise<void>;
}

interface Status {
  syncState: SyncState;
  syncDetail: string | undefined;
}

/**
 * The bond between the notes on this device and the person's encrypted copy in the cloud. One tab keeps it
 * for all: what two of them exchange with the server and with each other would come back as news.
 */
export class CloudLink {
  #source: CloudSource;
  readonly #options: LinkOptions;
  /** Present once they were about to be joined. */
  #state: CloudStateFile | undefined;
  readonly #turn: TabTurn<Status>;
  /** Present once the two are joined, in the tab whose turn it is. */
  #engine: SyncEngine | null = null;
  /** Names the attempt to join them that is under way. */
  #attempt: symbol | null = null;
  #status: Status = { syncState: "connecting", syncDetail: undefined };
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(source: CloudSource, options: LinkOptions) {
    this.#source = source;
    this.#options = options;
    options.host.report({ cloudActive: true, ...this.#status });
    this.#turn = new TabTurn(`cloud:${options.owner}`, {
      begin: () => void this.#join(),
      end: () => this.#stop(),
      hear: (status) => this.#report(status),
    });
  }

  get source(): CloudSource {
    return this.#source;
  }

  #report(status: Status): void {
    this.#status = status;
    this.#options.host.report(status);
  }

  #tell(syncState: SyncState, syncDetail?: string): void {
    this.#report({ syncState, syncDetail });
    this.#turn.tell(this.#status);
  }

  #createEngine(sync: CloudSync, isJoining: () => boolean): SyncEngine {
    const { files, host, save } = this.#options;
    const { api, team, key } = this.#source;
    const isCurrent = () => engine === this.#engine || isJoining();
    const engine: SyncEngine = sync.createEngine({
      api,
      teamId: team.id,
      files,
      key,
      host: {
        apply: (change) => {
          if (isCurrent()) host.applyRemote(change);
        },
        onState: (syncState, syncDetail) => {
          if (!isCurrent()) return;
          this.#tell(syncState, syncDetail);
          if (syncState !== "synced") return;
          clearTimeout(this.#timer);
          this.#timer = setTimeout(save, calmMs);
        },
        onTeamChanged: () => this.#source.onTeamChanged(),
        onRemoved: () => this.#source.onRemoved(),
      },
    });
    return engine;
  }

  /** Tries until the first exchange with the server has succeeded; the device keeps saving meanwhile. */
  async #join(): Promise<void> {
    const attempt = Symbol();
    this.#attempt = attempt;
    const isWanted = () => this.#attempt === attempt;
    let engine: SyncEngine | undefined;
    try {
      const [sync] = await Promise.all([this.#options.sync.fetch(), merging.fetch()]);
      if (!isWanted()) return;
      engine = this.#createEngine(sync, isWanted);
      await this.#meet(sync, engine, isWanted);
    } catch (error) {
      engine?.dispose();
      if (!isWanted()) return;
      console.error("The cloud copy could not be read yet", error);
      this.#tell("offline");
      if (error instanceof ApiError && error.status === 404) this.#source.onRemoved();
      else this.#timer = setTimeout(() => void this.#join(), cloudRetryMs);
      return;
    }
    const workspace = this.#options.host.current();
    if (!isWanted() || !workspace) return engine.dispose();
    this.#attempt = null;
    this.#engine = engine;
    engine.setWritable(this.#source.team.canWrite);
    engine.start(workspace);
    this.#options.save();
  }

  async #meet(sync: CloudSync, engine: SyncEngine, isWanted: () => boolean): Promise<void> {
    const { owner, host, catchUp } = this.#options;
    // In this order: a workspace older than the state would seem to lack what others wrote.
    this.#state ??= await sync.openCloudState(owner, this.#source.team.id);
    const kept = await this.#state.read();
    const state = kept?.teamId === this.#source.team.id ? kept : null;
    await catchUp();
    const workspace = host.current();
    if (!isWanted() || !workspace) return;
    if (state && engine.resume(state, workspace)) return;

    const tellPart = (pages: number) => {
      if (isWanted())
        this.#tell("connecting", `Your notes are on their way: ${pages.toLocaleString()} pages so far.`);
    };
    const [cloud, { mergeLocalIntoCloud }] = await Promise.all([engine.load(tellPart), firstMeeting.fetch()]);
    if (!isWanted()) return;
    if (state) {
      // The two have met before: only what this device changed since then is new.
      host.applyRemote((device) => withPages(device, engine.replay(cloud, sync.draftsSince(state, device))));
      return;
    }
    if (isStarterWorkspace(owner) && !cloud.empty) {
      host.applyRemote((device) => withPages(device, cloud));
    } else {
      void backupBeforeCloud(owner, workspace);
      const known = new Map(
        [...(kept?.pages ?? []), ...(kept?.later?.pages ?? [])].map(([id, , page]) => [id, page]),
      );
      let lost: string[] = [];
      host.applyRemote((device) => {
        const joined = mergeLocalIntoCloud(device, cloud, known);
        const thrown = joined.trash.filter(({ page }) => device.pages[page.id]);
        lost = thrown.filter((entry) => !cloud.trash.includes(entry)).map(({ page }) => page.title);
        return joined;
      });
      if (lost.length > 0) sync.person.tellTrashed(lost);
    }
    setStarterFlag(owner, false);
  }

  changed(workspace: Workspace): void {
    this.#engine?.schedulePush(workspace);
  }

  /** Takes the new record of the same workspace. */
  update(source: CloudSource): void {
    const { team } = this.#source;
    this.#source = source;
    if (source.team !== team) this.#engine?.setWritable(source.team.canWrite);
  }

  /** Answers what keeps the state of now once the workspace of now is stored. */
  prepareState(): (() => Promise<void>) | null {
    const engine = this.#engine;
    const keep = engine && this.#state?.prepare(engine);
    if (!keep) return null;
    return async () => (engine === this.#engine ? keep() : undefined);
  }

  /** Answers what keeps the state at once, for a page that may end at any moment, when its workspace is safe. */
  leave(): () => void {
    const engine = this.#engine;
    return () => engine && this.#state?.keepNow(engine);
  }

  /** Whether the server has everything after another try. */
  async flush(): Promise<boolean> {
    // Another tab sends what was saved here.
    if (!this.#engine) return this.#status.syncState !== "offline";
    await this.#engine.flush();
    return !this.#engine.hasPending();
  }

  #stop(): void {
    clearTimeout(this.#timer);
    if (this.#engine) this.#options.leave();
    this.#engine?.dispose();
    this.#engine = null;
    this.#attempt = null;
  }

  end(): void {
    this.#stop();
    this.#turn.close();
    this.#options.host.report({ cloudActive: false });
  }
}

function withPages(device: Workspace, { pages, rootPageIds, trash }: WorkspaceLoad): Workspace {
  return { ...device, pages, rootPageIds, trash };
}
