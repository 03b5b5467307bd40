import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import { pushBudget } from "../../api/contract/limits.ts";
import type { ChangeResult, Doc, Id, Presence, PullAnswer, PushAnswer } from "../../api/contract/records.ts";
import { mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { SyncDraft, WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type {
  CursorAnchor,
  SavedSyncState,
  SyncEngine,
  SyncEngineOptions,
  SyncState,
} from "../../store/syncContract.ts";
import { DocumentSeals } from "./documentSeals.ts";
import { EventStream } from "./eventStream.ts";
import { HeldChanges } from "./heldChanges.ts";
import { PictureMoves } from "./pictureMoves.ts";
import { choosePushBatch, type SealedChange } from "./pushBatch.ts";
import { documentKey, type PendingChange, ServerCopy } from "./serverCopy.ts";
import { syncTiming } from "./syncTiming.ts";

type Timer = ReturnType<typeof setTimeout>;
type TimerName = "push" | "retry" | "drafts" | "presence" | "otherTab" | "resume";
type Task = "pull" | "push" | "pictures";

const couldNotSync = "A page could not be synced";
const tooLargeToSync = "A page is too large to sync";
const smallestBudget = 256 * 1024;

/** A page that this device cannot open is tried once more before the rest goes on without it. */
class DamagedDocuments extends Error {}

/**
 * Keeps one workspace of the server in step with the one that is open here. Pulls and pushes take
 * turns, so that an answer is always merged against exactly what the server had taken before it.
 */
export class TeamSyncEngine implements SyncEngine {
  readonly #options: SyncEngineOptions;
  readonly #timing: typeof syncTiming;
  readonly #path: string;
  #copy = new ServerCopy();
  #seals: DocumentSeals;
  readonly #pictures: PictureMoves;
  readonly #held = new HeldChanges();
  /** Documents that do not open, with their version. */
  readonly #damaged = new Map<string, number>();
  #cursor = 0;
  #cursorMoves = 0;
  #latest: Workspace | null = null;
  #isDisposed = false;

  // What is to be done, and what went wrong.
  readonly #due = { pull: false, push: false };
  #working: Promise<void> | null = null;
  #uploading: Promise<void> | null = null;
  readonly #failures = new Map<Task, { state: "offline" | "error"; detail?: string }>();
  #retries = 0;
  #budget = pushBudget;
  #needsSettling = false;

  // Writing.
  #isReadOnly = false;
  /** Pushes refused in a row for want of a right. */
  #refusals = 0;
  #isDirty = false;
  #firstDirtyAt = 0;
  #holdsDrafts = false;

  // The connection.
  #stream: EventStream | null = null;
  #connectionId: string | null = null;
  #wasLost = false;
  /** Everything up to the present connection was pulled. */
  #isInStep = false;
  #page: Id | null = null;
  #reported: { state: SyncState; detail?: string } = { state: "connecting" };

  readonly #timers: Partial<Record<TimerName, Timer>> = {};

  constructor(options: SyncEngineOptions, timing = syncTiming) {
    this.#options = options;
    this.#timing = timing;
    this.#path = apiPath`/api/teams/${options.teamId}`;
    this.#seals = new DocumentSeals(options.teamId, options.key, this.#copy);
    this.#pictures = new PictureMoves(options.files);
  }

  // Beginning and end

  async load(): Promise<WorkspaceLoad> {
    this.#copy = new ServerCopy();
    this.#seals = new DocumentSeals(this.#options.teamId, this.#options.key, this.#copy);
    this.#cursor = 0;
    const docs: Doc[] = [];
    for (let more = true; more; ) {
      const answer = (await this.#options.api.get(`${this.#path}/sync?since=${this.#cursor}`)) as PullAnswer;
      docs.push(...answer.docs);
      this.#moveCursor(answer.cursor);
      more = answer.more;
    }
    const { documents, damaged } = await this.#seals.openAll(docs);
    if (damaged.length > 0 && !documents.some((document) => document.kind === "meta" || document.page)) {
      throw new Error("Your notes key does not open this workspace");
    }
    for (const doc of damaged) this.#damaged.set(documentKey(doc), doc.version);
    const content = this.#copy.fill(documents);
    this.#seals.markSealed();
    return { ...content, empty: documents.length + damaged.length === 0 };
  }

  resume(state: SavedSyncState, workspace: Workspace): boolean {
    // Only a full load finds what is still readable on the server.
    if (this.#options.key && !this.#seals.isFullySealed()) return false;
    this.#copy.restore(state, workspace);
    this.#moveCursor(state.cursor);
    return true;
  }

  exportState(): SavedSyncState {
    return { teamId: this.#options.teamId, cursor: this.#cursor, ...this.#copy.export() };
  }

  get revision(): number {
    return this.#copy.revision + this.#cursorMoves;
  }

  start(workspace: Workspace): void {
    this.#latest = workspace;
    // Also clears drafts that were replayed into the workspace.
    this.#holdsDrafts = true;
    this.saveDraftsNow();
    this.#stream = new EventStream(
      {
        connect: (signal) => this.#options.api.send("GET", `${this.#path}/stream`, { signal }),
        onEvent: (name, data) => this.#hear(name, data as Record<string, unknown>),
        onLost: () => this.#loseConnection(),
        onRefused: (status) => {
          if (status === 401) this.#options.api.onUnauthorized();
          else this.#options.host.onRemoved();
        },
      },
      this.#timing.stream,
    );
    void this.#stream.run();
    if (typeof window !== "undefined") {
      window.addEventListener("online", this.#wake);
      document.addEventListener("visibilitychange", this.#wake);
    }
    this.schedulePush(workspace);
  }

  dispose(): void {
    if (this.#isDisposed) return;
    const hasUnsent = !this.#isReadOnly && this.#hasUnsent();
    if (this.#timers.drafts) this.saveDraftsNow();
    this.#isDisposed = true;
    for (const timer of Object.values(this.#timers)) clearTimeout(timer);
    if (typeof window !== "undefined") {
      window.removeEventListener("online", this.#wake);
      document.removeEventListener("visibilitychange", this.#wake);
    }
    this.#stream?.stop();
    this.#due.push = hasUnsent;
    if (hasUnsent) void this.#work();
  }

  /** The network is back, or the person is. */
  readonly #wake = (): void => {
    if (document.visibilityState === "hidden") return;
    this.#retries = 0;
    this.#stream?.wake();
    void this.#exchange();
  };

  // The event stream

  #hear(name: string, data: Record<string, unknown>): void {
    if (this.#isDisposed) return;
    const { host } = this.#options;
    switch (name) {
      case "hello":
        this.#connectionId = typeof data.connectionId === "string" ? data.connectionId : null;
        host.onPresence?.((data.presence ?? []) as Presence[]);
        // What was told while nobody listened is lost.
        if (this.#wasLost) host.onTeamChanged();
        this.#wasLost = false;
        void this.#exchange();
        if (this.#page) this.#sendPresence();
        break;
      case "changed":
        void this.#pull();
        break;
      case "presence":
        host.onPresence?.((data.presence ?? []) as Presence[]);
        break;
      case "team":
        host.onTeamChanged();
        break;
      case "removed":
        host.onRemoved();
        break;
      case "cursor":
        announce("norvi:cursor", data);
        break;
      case "notification":
        announce("norvi:notification");
        break;
    }
  }

  #loseConnection(): void {
    this.#connectionId = null;
    this.#wasLost = true;
    this.#isInStep = false;
    this.#report();
  }

  setPage(pageId: Id | null): void {
    if (pageId === this.#page) return;
    this.#page = pageId;
    this.#after("presence", this.#timing.presence, () => this.#sendPresence());
  }

  #sendPresence(): void {
    this.#sendQuietly("presence", { pageId: this.#page });
  }

  sendCursor(anchor: CursorAnchor): void {
    if (this.#page) this.#sendQuietly("cursor", { ...anchor, pageId: this.#page });
  }

  /** For what is worth nothing a moment later: a failure is ignored. */
  #sendQuietly(what: "presence" | "cursor", content: object): void {
    if (!this.#connectionId || this.#isDisposed) return;
    const body = { ...content, connectionId: this.#connectionId };
    this.#options.api.post(`${this.#path}/${what}`, body, { quiet: true }).catch(() => {});
  }

  // Taking turns

  #pull(): Promise<void> {
    this.#due.pull = true;
    return this.#work();
  }

  #exchange(): Promise<void> {
    this.#due.push = true;
    return this.#pull();
  }

  async flush(): Promise<void> {
    if (this.#isDisposed || !this.#latest) return;
    this.#due.push = true;
    await this.#work();
    if (!this.#uploading) return;
    await this.#uploading;
    this.#due.push = true;
    await this.#work();
  }

  #work(): Promise<void> {
    this.#working ??= this.#workOff();
    return this.#working;
  }

  async #workOff(): Promise<void> {
    // Lets `#working` be set before anything else happens.
    await null;
    try {
      while (this.#due.push || (this.#due.pull && !this.#isDisposed)) {
        // What was merged half way must be complete before it is sent.
        const mustPull = this.#due.pull || this.#needsSettling;
        const task = mustPull && !this.#isDisposed ? "pull" : "push";
        this.#due[task] = false;
        await this.#attempt(task, () => (task === "pull" ? this.#pullAll() : this.#pushOnce()));
        if (task === "push") this.saveDraftsNow();
      }
    } finally {
      this.#working = null;
      this.#report();
    }
  }

  async #attempt(task: Task, run: () => Promise<void>): Promise<void> {
    try {
      await run();
      this.#failures.delete(task);
      if (this.#failures.size === 0) this.#retries = 0;
    } catch (error) {
      this.#fail(task, error);
    }
  }

  #fail(task: Task, error: unknown): void {
    if (this.#isDisposed) return;
    const status = error instanceof ApiError ? error.status : 0;
    if (status === 403) {
      this.#stopWriting();
      return;
    }
    if (status === 404) {
      this.#options.host.onRemoved();
      return;
    }
    if (error instanceof ApiError && ![0, 502, 503, 504].includes(status)) {
      this.#failures.set(task, { state: "error", detail: error.message });
    } else {
      this.#failures.set(task, { state: "offline" });
      // The other task would only run into the same wall.
      this.#due.pull = false;
      this.#due.push = false;
    }
    const pause = Math.min(this.#timing.longestRetry, this.#timing.firstRetry * 2 ** this.#retries++);
    this.#after("retry", pause, () => void this.#exchange());
    this.#report();
  }

  #after(name: TimerName, delay: number, run: () => void): void {
    clearTimeout(this.#timers[name]);
    this.#timers[name] = setTimeout(() => {
      this.#timers[name] = undefined;
      run();
    }, delay);
  }

  // Pulling

  async #pullAll(): Promise<void> {
    for (let more = true; more && !this.#isDisposed; ) {
      const signal = AbortSignal.timeout(this.#timing.requestTimeout);
      const path = `${this.#path}/sync?since=${this.#cursor}`;
      const answer = (await this.#options.api.get(path, { signal })) as PullAnswer;
      await this.#take(answer);
      more = answer.more;
    }
    if (this.#needsSettling) {
      this.#needsSettling = false;
      this.#apply((workspace) => this.#copy.settle(workspace));
    }
    this.#isInStep = this.#connectionId !== null;
    if (this.#latest && !this.#isDisposed) this.schedulePush(this.#latest);
  }

  /** Merges one answer; the cursor moves on only past what was taken. */
  async #take({ docs, cursor }: PullAnswer): Promise<void> {
    const { documents, damaged } = await this.#seals.open(docs);
    if (this.#isDisposed) return;
    for (const document of documents) this.#damaged.delete(documentKey(document));
    this.#integrate(documents);
    const unknown = damaged.filter((doc) => this.#damaged.get(documentKey(doc)) !== doc.version);
    for (const doc of unknown) this.#damaged.set(documentKey(doc), doc.version);
    const [first] = unknown;
    this.#moveCursor(first ? first.seq - 1 : cursor);
    if (first) throw new DamagedDocuments("A page could not be opened");
  }

  #moveCursor(cursor: number): void {
    if (cursor <= this.#cursor) return;
    this.#cursor = cursor;
    this.#cursorMoves++;
  }

  #integrate(documents: Parameters<ServerCopy["integrate"]>[1]): void {
    if (documents.length === 0) return;
    this.#needsSettling = true;
    this.#apply((workspace) => this.#copy.integrate(workspace, documents));
  }

  #apply(change: (workspace: Workspace) => Workspace): void {
    this.#options.host.apply((workspace) => {
      this.#latest = change(workspace);
      return this.#latest;
    });
  }

  // Pushing

  schedulePush(workspace: Workspace, savedElsewhere = false): void {
    this.#latest = workspace;
    if (this.#isDisposed) return;
    if (savedElsewhere) {
      this.#after("otherTab", this.#timing.otherTab, () => this.#latest && this.schedulePush(this.#latest));
      return;
    }
    if (this.#isReadOnly) {
      this.#saveDraftsSoon();
      return;
    }
    // While something is known to wait, nothing needs to be compared at every key.
    this.#isDirty ||= this.#hasUnsent();
    if (this.#isDirty) {
      this.#pushAfter(this.#timing.pushDebounce);
      this.#saveDraftsSoon();
    }
    this.#report();
  }

  #pushAfter(delay: number): void {
    const now = Date.now();
    this.#firstDirtyAt ||= now;
    const latest = Math.max(0, this.#firstDirtyAt + this.#timing.pushMaxDelay - now);
    this.#after("push", Math.min(delay, latest), () => {
      this.#due.push = true;
      void this.#work();
    });
  }

  #sendable(workspace: Workspace): PendingChange[] {
    return this.#held.sendable([...this.#copy.changes(workspace)], workspace);
  }

  #hasUnsent(): boolean {
    if (!this.#latest) return false;
    if (this.#held.reason) return this.#sendable(this.#latest).length > 0;
    return !this.#copy.changes(this.#latest).next().done;
  }

  hasPending(): boolean {
    return this.#latest !== null && (this.#uploading !== null || this.#hasUnsent());
  }

  async #pushOnce(): Promise<void> {
    if (!this.#latest || this.#isReadOnly) return;
    clearTimeout(this.#timers.push);
    this.#firstDirtyAt = 0;
    const changes = this.#sendable(this.#latest);
    this.#isDirty = changes.length > 0;
    this.#report();
    const ready = this.#movePicturesOut(changes);
    const { send, tooLarge } = await choosePushBatch(ready, (change) => this.#seals.seal(change), {
      budget: this.#budget,
      othersWait: ready.length < changes.length,
    });
    for (const change of tooLarge) this.#held.hold(change, tooLargeToSync);
    if (send.length > 0) await this.#send(send);
    // Until nothing is left that could go: every pass sends something or holds it back.
    if (send.length + tooLarge.length > 0 && !this.#isDisposed) this.#due.push = true;
  }

  async #send(batch: SealedChange[]): Promise<void> {
    const body = { connectionId: this.#connectionId, changes: batch.map(({ sealed }) => sealed) };
    const signal = AbortSignal.timeout(this.#timing.requestTimeout);
    let answer: PushAnswer;
    try {
      answer = (await this.#options.api.post(`${this.#path}/sync`, body, { signal })) as PushAnswer;
    } catch (error) {
      for (const { change } of batch) this.#copy.noteUnanswered(change);
      // A slow connection gets smaller parcels.
      if (signal.aborted) this.#budget = Math.max(smallestBudget, this.#budget / 2);
      throw error;
    }
    this.#refusals = 0;
    this.#budget = Math.min(pushBudget, this.#budget * 2);
    const conflicts: Doc[] = [];
    let hasMoved = false;
    for (const [index, { change }] of batch.entries()) {
      const result = answer.results[index] as ChangeResult;
      if (result.status === "conflict") {
        conflicts.push(result);
        continue;
      }
      hasMoved = true;
      if (result.status === "ok") this.#copy.accept(change, result.version);
      else this.#held.hold(change, result.reason === "too_large" ? tooLargeToSync : couldNotSync);
    }
    this.#seals.markSealed();
    if (answer.previousSeq === this.#cursor) this.#moveCursor(answer.seq);
    if (conflicts.length > 0) await this.#resolve(conflicts, batch, hasMoved);
  }

  /** Merges what the server holds instead; the next pass sends the result. */
  async #resolve(conflicts: Doc[], batch: SealedChange[], hasMoved: boolean): Promise<void> {
    const { documents, damaged } = await this.#seals.open(conflicts);
    if (this.#isDisposed) return;
    const unreadable = new Set(damaged.map(documentKey));
    for (const { change } of batch) {
      if (unreadable.has(documentKey(change))) this.#held.hold(change, couldNotSync);
    }
    const isNews = documents.some((document) => this.#copy.isNews(document));
    this.#integrate(documents);
    this.#due.pull = true;
    // The same push would meet the same conflict at once, and for ever.
    if (!isNews && !hasMoved && damaged.length === 0) throw new Error("The server and this device disagree");
  }

  /** Starts the upload of pictures inside documents; answers the changes that need not wait for it. */
  #movePicturesOut(changes: PendingChange[]): PendingChange[] {
    const waiting = new Map(
      changes
        .map((change) => [change, this.#pictures.inlineIn(change)] as const)
        .filter(([, pictures]) => pictures.length > 0),
    );
    if (waiting.size > 0 && !this.#isDisposed) this.#uploading ??= this.#upload([...waiting.values()].flat());
    return changes.filter((change) => !waiting.has(change));
  }

  async #upload(pictures: MediaRef[]): Promise<void> {
    const moved = new Map<MediaRef, MediaRef>();
    await this.#attempt("pictures", async () => {
      try {
        await this.#pictures.upload(pictures, moved);
      } finally {
        if (moved.size > 0)
          this.#apply((workspace) => mapWorkspaceMedia(workspace, (value) => moved.get(value)));
      }
    });
    this.#uploading = null;
    if (!this.#isDisposed && !this.#failures.has("pictures")) this.#pushAfter(this.#timing.afterPictures);
  }

  // Drafts

  drafts(): SyncDraft[] {
    return this.#latest ? this.#copy.drafts(this.#latest) : [];
  }

  #saveDraftsSoon(): void {
    if (this.#options.host.saveDrafts && !this.#timers.drafts) {
      this.#after("drafts", this.#timing.draftSaveDelay, () => this.saveDraftsNow());
    }
  }

  saveDraftsNow(leaving = false): void {
    clearTimeout(this.#timers.drafts);
    this.#timers.drafts = undefined;
    const { host } = this.#options;
    if (!host.saveDrafts || !this.#latest) return;
    const drafts = this.drafts();
    if (drafts.length > 0 || this.#holdsDrafts) host.saveDrafts(drafts, leaving);
    this.#holdsDrafts = drafts.length > 0;
  }

  // Rights and states

  setWritable(writable: boolean): void {
    if (!writable) {
      this.#isReadOnly = true;
      clearTimeout(this.#timers.push);
      clearTimeout(this.#timers.resume);
      this.#report();
    } else if (this.#isReadOnly) {
      // A server that refuses although the record allows it is asked less and less often.
      const pause =
        this.#refusals === 0
          ? 0
          : Math.min(this.#timing.longestRetry, this.#timing.firstRetry * 2 ** (this.#refusals - 1));
      if (pause > 0) this.#after("resume", pause, () => this.#resumeWriting());
      else this.#resumeWriting();
    }
  }

  #resumeWriting(): void {
    this.#isReadOnly = false;
    this.#failures.clear();
    if (this.#latest) this.schedulePush(this.#latest);
    this.#report();
  }

  /** Refused for want of a right: only the team's record can tell when to go on. */
  #stopWriting(): void {
    this.#refusals++;
    this.setWritable(false);
    this.#options.host.onTeamChanged();
  }

  #state(): { state: SyncState; detail?: string } {
    if (this.#isReadOnly) return { state: "readonly" };
    const failures = [...this.#failures.values()];
    const failure = failures.find(({ state }) => state === "error") ?? failures[0];
    if (failure) return failure;
    if (!this.#isInStep) return { state: this.#wasLost ? "offline" : "connecting" };
    if (this.#isDirty || this.#uploading) return { state: "syncing" };
    const reason = this.#held.reason ?? (this.#damaged.size > 0 ? couldNotSync : undefined);
    return reason ? { state: "error", detail: reason } : { state: "synced" };
  }

  #report(): void {
    if (this.#isDisposed) return;
    const now = this.#state();
    if (now.state === this.#reported.state && now.detail === this.#reported.detail) return;
    this.#reported = now;
    this.#options.host.onState(now.state, now.detail);
  }
}

/** Tells the parts of the interface that draw cursors and the inbox. */
function announce(name: string, detail?: unknown): void {
  if (typeof window !== "undefined") window.dispatchEvent(new CustomEvent(name, { detail }));
}
