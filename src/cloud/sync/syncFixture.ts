import type { Database } from "better-sqlite3";
import { openDatabase } from "../../../server/frame/database.ts";
import { insertTestTeam, testPull, testPush, testTeamId } from "../../../server/sync/teamFixture.ts";
import type { ApiClient } from "../../api/apiClient.ts";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { PushOrigin } from "../../api/contract/records.ts";
import { jsonText } from "../../api/jsonBody.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { isStorable } from "../../model/storable.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { merging } from "../../store/merging.ts";
import type { SavedSyncState, SyncState } from "../../store/syncContract.ts";
import { cloudSync } from "./cloudSync.ts";
import { TeamSyncEngine } from "./syncEngine.ts";
import type { SyncTiming } from "./syncTiming.ts";

/** The engine's waits, a hundred times shorter. */
export const quickTiming: SyncTiming = {
  pushDebounce: 3,
  pushMaxDelay: 12,
  draftSaveDelay: 2,
  afterPictures: 2,
  repeatedBlocks: 40,
  presence: 1,
  requestTimeout: 2000,
  firstRetry: 4,
  longestRetry: 20,
  stream: { idle: 4000, answer: 1000, silence: 2000, firstPause: 2, longestPause: 10 },
};

/** The server's own pulling and pushing, over a database in memory and a network that can fail. */
export class SyncWorld {
  readonly db: Database = openDatabase();
  readonly #streams = new Map<string, ReadableStreamDefaultController<Uint8Array>>();
  #connections = 0;
  /** What was posted, as text. */
  readonly posted: string[] = [];

  constructor({ encrypted = false } = {}) {
    insertTestTeam(this.db, { encrypted });
  }

  pull(since: number, takesPatches = false) {
    return testPull(this.db, since, takesPatches);
  }

  push({ connectionId, changes, origin }: PushBody) {
    const answer = testPush(this.db, changes, origin);
    if (answer.seq > answer.previousSeq) this.tell("changed", { seq: answer.seq }, connectionId);
    return answer;
  }

  tell(name: string, data: object, except: string | null = null): void {
    for (const [id, stream] of this.#streams) if (id !== except) sendEvent(stream, name, data);
  }

  openStream(signal: AbortSignal): Response {
    const connectionId = `con_${this.#connections++}`;
    const body = new ReadableStream<Uint8Array>({
      start: (stream) => {
        this.#streams.set(connectionId, stream);
        sendEvent(stream, "hello", { connectionId, presence: [] });
        signal.addEventListener("abort", () => {
          if (this.#streams.delete(connectionId)) stream.error(new Error("aborted"));
        });
      },
    });
    return new Response(body);
  }

  cutStreams(): void {
    for (const stream of this.#streams.values()) stream.error(new Error("cut"));
    this.#streams.clear();
  }
}

interface PushBody {
  connectionId: string | null;
  changes: unknown[];
  origin?: PushOrigin;
}

function sendEvent(stream: ReadableStreamDefaultController<Uint8Array>, name: string, data: object): void {
  stream.enqueue(new TextEncoder().encode(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`));
}

/** How a device is connected. */
export interface TestLine {
  isOnline: boolean;
  canWrite: boolean;
  /** How the next pushes end: their answer is lost, before or after the server took them, or long before. */
  lostAnswers: ("before" | "after" | "late")[];
}

let signIns = 0;

/** The client of a device, which can reach the server while its line holds. */
export function connect(world: SyncWorld, line: TestLine, isAlive: () => boolean): ApiClient {
  const reach = () => {
    if (!line.isOnline || !isAlive()) throw unreachable();
  };
  return {
    token: `token_${signIns++}`,
    onUnauthorized() {},
    get: async (path: string) => {
      await null;
      reach();
      const query = new URL(path, "http://x").searchParams;
      return world.pull(Number(query.get("since")), query.has("patches"));
    },
    post: async (path: string, body: unknown) => {
      const text = jsonText(body);
      await null;
      reach();
      if (!path.includes("/sync?")) return {};
      world.posted.push(text);
      if (!line.canWrite)
        throw new ApiError(403, "You have view-only access to this workspace.", "view_only");
      const lost = line.lostAnswers.shift();
      if (lost === "late") setTimeout(() => world.push(JSON.parse(text)), 5);
      if (lost === "before" || lost === "late") throw unreachable();
      const answer = world.push(JSON.parse(text));
      await null;
      if (lost === "after") throw unreachable();
      return answer;
    },
    send: async (_method: string, _path: string, { signal }: { signal: AbortSignal }) => {
      await null;
      reach();
      return world.openStream(signal);
    },
  } as unknown as ApiClient;
}

export interface DeviceOptions {
  key?: CryptoKey | null;
  files?: TeamFileStore | null;
  timing?: Partial<SyncTiming>;
  /** Pages with more letters travel as patches. */
  longestWhole?: number;
}

/** A device with one workspace open, as small as a workspace store can be. */
export class TestDevice implements TestLine {
  readonly world: SyncWorld;
  readonly #options: DeviceOptions;
  workspace: Workspace = {
    name: "",
    version: 2,
    pages: {},
    rootPageIds: [],
    trash: [],
    favorites: [],
    recents: [],
    settings: {},
  };
  engine!: TeamSyncEngine;
  drafts: SyncDraft[] = [];
  readonly states: SyncState[] = [];
  detail: string | undefined;
  isOnline = true;
  canWrite = true;
  lostAnswers: TestLine["lostAnswers"] = [];
  /** What the person was asked or told about pages of the server, and what they answer. */
  readonly heard: string[] = [];
  takesReadable = true;
  teamFetches = 0;
  removals = 0;
  #state: string | null = null;

  constructor(world: SyncWorld, options: DeviceOptions = {}) {
    this.world = world;
    this.#options = options;
  }

  get state(): SyncState {
    return this.states.at(-1) ?? "connecting";
  }

  createEngine(): TeamSyncEngine {
    const { key = null, files = null, timing, longestWhole } = this.#options;
    const engine: TeamSyncEngine = new TeamSyncEngine(
      {
        api: connect(this.world, this, () => this.engine === engine),
        teamId: testTeamId,
        key,
        files: () => files,
        person: {
          askToTake: async (titles) => {
            this.heard.push(`asked: ${titles}`);
            return this.takesReadable;
          },
          tellRestored: () => this.heard.push("restored"),
          tellTrashed: (titles) => this.heard.push(`trashed: ${titles}`),
        },
        host: {
          apply: (change) => {
            if (this.engine !== engine) return;
            const next = change(this.workspace);
            if (next === this.workspace) return;
            this.workspace = next;
            engine.schedulePush(next);
          },
          onState: (state, detail) => {
            this.states.push(state);
            this.detail = detail;
          },
          onTeamChanged: () => {
            this.teamFetches++;
            queueMicrotask(() => engine.setWritable(this.canWrite));
          },
          onRemoved: () => {
            this.removals++;
          },
          saveDrafts: (drafts) => {
            if (this.engine !== engine) return;
            this.drafts = JSON.parse(JSON.stringify(drafts.filter(isStorable)));
          },
        },
      },
      { ...quickTiming, ...timing },
      longestWhole,
    );
    return engine;
  }

  async open(): Promise<this> {
    const engine = this.createEngine();
    this.engine = engine;
    const [loaded] = await Promise.all([engine.load(), merging.fetch()]);
    const { pages, rootPageIds, trash } = engine.replay(loaded, this.drafts);
    this.workspace = { ...this.workspace, pages, rootPageIds, trash };
    engine.setWritable(this.canWrite);
    engine.start(this.workspace);
    return this;
  }

  /** The window closes without another word to the server, and opens again. */
  async restart(): Promise<void> {
    this.engine.saveDraftsNow(true);
    const old = this.engine;
    this.engine = this.createEngine();
    old.dispose();
    const wasOnline = this.isOnline;
    this.isOnline = true;
    await this.open();
    this.isOnline = wasOnline;
  }

  /** Keeps what is known of the server, as a device with notes of its own does now and then. */
  keepState(): void {
    this.storeState(this.engine.exportState());
  }

  storeState(state: SavedSyncState): void {
    this.#state = JSON.stringify(state);
  }

  /** A device that stores its notes itself closes at once and opens again from what it stored. */
  async reopenStored(): Promise<void> {
    const old = this.engine;
    const state = JSON.parse(this.#state ?? JSON.stringify(old.exportState()));
    this.workspace = JSON.parse(JSON.stringify(this.workspace));
    const engine = this.createEngine();
    this.engine = engine;
    old.dispose();
    if (!engine.resume(state, this.workspace)) {
      const wasOnline = this.isOnline;
      this.isOnline = true;
      const loaded = await engine.load();
      this.isOnline = wasOnline;
      const { pages, rootPageIds, trash } = engine.replay(
        loaded,
        cloudSync.draftsSince(state, this.workspace),
      );
      this.workspace = { ...this.workspace, pages, rootPageIds, trash };
    }
    engine.setWritable(this.canWrite);
    engine.start(this.workspace);
  }

  update(change: (workspace: Workspace) => Workspace): void {
    const next = change(this.workspace);
    if (next === this.workspace) return;
    this.workspace = next;
    this.engine.schedulePush(next);
  }
}
