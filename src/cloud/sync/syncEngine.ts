import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import { pushBudget } from "../../api/contract/limits.ts";
import type { ChangeResult, Doc, Id, PullAnswer, PushAnswer } from "../../api/contract/records.ts";
import { JsonText } from "../../api/jsonBody.ts";
import { syncPath } from "../../api/syncPath.ts";
import { mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { SyncDraft, WorkspaceLoad } from "../../model/merge/mergeWorkspaces.ts";
import { moveToTrash } from "../../model/operations/trash.ts";
import type { Workspace } from "../../model/records.ts";
import { isStorable } from "../../model/storable.ts";
import { fetchedMerging, merging } from "../../store/merging.ts";
import type {
  CursorAnchor,
  SavedSyncState,
  SyncEngine,
  SyncEngineOptions,
  SyncState,
} from "../../store/syncContract.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { DocumentSeals } from "./documentSeals.ts";
import { DraftSaves } from "./draftSaves.ts";
import { HeldChanges } from "./heldChanges.ts";
import { PagePatches } from "./pagePatches.ts";
import { PictureMoves } from "./pictureMoves.ts";
import { pullEverything } from "./pullEverything.ts";
import { PullProgress } from "./pullProgress.ts";
import { choosePushBatch, type SealedChange } from "./pushBatch.ts";
import { RepeatedWatch } from "./repeatedWatch.ts";
import { documentKey, type PendingChange, ServerCopy, type ServerDocument } from "./serverCopy.ts";
import { syncTiming } from "./syncTiming.ts";
import { TaskTurns } from "./taskTurns.ts";
import { TeamConnection } from "./teamConnection.ts";
import { noteWaiting } from "./waitingWorkspaces.ts";

type TimerName = "push" | "resume";

const couldNotSync = "A page could not be synced";
const titleOf = (change: PendingChange) =>
  change.kind === "page" && change.page ? change.page.title || "Untitled" : null;
const whyTooLarge = (change: PendingChange) => {
  const title = titleOf(change);
  return title === null ? couldNotSync : `“${title}” is too large to sync`;
};
const whyUnsendable = (change: PendingChange) => {
  if (isStorable(change)) return whyTooLarge(change);
  const title = titleOf(change);
  return title === null ? couldNotSync : `“${title}” could not be saved`;
};
const smallestBudget = 256 * 1024;
/** Older pages need not be searched for blocks that stand twice: some device has settled them. */
const longestUnsettled = 7 * 24 * 3600 * 1000;

/** Keeps one workspace of the server in step with the one that is open here. */
export class TeamSyncEngine implements SyncEngine {
  readonly #options: SyncEngineOptions;
  readonly #timing: typeof syncTiming;
  readonly #connection: TeamConnection;
  readonly #turns: TaskTurns;
  readonly #pictures: PictureMoves;
  readonly #drafts: DraftSaves;
  readonly #held = new HeldChanges();
  readonly #repeated: RepeatedWatch;
  readonly #longestWhole: number | undefined;
  /** Whose words these are, also when somebody else signs in before the last of them are sent. */
  readonly #person = keptTeams.person;
  #copy = new ServerCopy();
  #patches: PagePatches;
  #seals: DocumentSeals;
  /** Documents that do not open. */
  readonly #damaged = new Map<string, Pick<Doc, "version" | "seq">>();
  #progress = new PullProgress();
  #latest: Workspace | null = null;
  #isDisposed = false;
  readonly #timers: Partial<Record<TimerName, ReturnType<typeof setTimeout>>> = {};

  /** Everything up to the present connection was pulled. */
  #isInStep = false;
  #wasLost = false;

  #isReadOnly = false;
  /** Pushes refused in a row for want of a right. */
  #refusals = 0;
  #isDirty = false;
  #firstDirtyAt = 0;
  #budget = pushBudget;
  #reported: { state: SyncState; detail?: string } = { state: "connecting" };

  /** Of pages with more letters than `longestWhole` only changes are sent. */
  constructor(options: SyncEngineOptions, timing = syncTiming, longestWhole?: number) {
    this.#options = options;
    this.#timing = timing;
    this.#longestWhole = longestWhole;
    this.#patches = new PagePatches(this.#copy, longestWhole);
    this.#seals = this.#createSeals();
    this.#drafts = new DraftSaves(() => this.drafts(), options.host.saveDrafts, timing.draftSaveDelay);
    this.#repeated = new RepeatedWatch({
      pages: () => this.#latest?.pages ?? {},
      settle: (repeated) => {
        if (this.#isReadOnly) return;
        this.#apply((workspace) => {
          const pages = fetchedMerging().settleRepeatedBlocks(workspace.pages, repeated);
          return pages === workspace.pages ? workspace : { ...workspace, pages };
        });
      },
      delay: timing.repeatedBlocks,
    });
    this.#pictures = new PictureMoves({
      files: options.files,
      attempt: (upload) =>
        this.#turns.attempt("pictures", async () => {
          // Steps of undo follow the pictures to their new places.
          await merging.fetch();
          await upload();
        }),
      onMoved: (moved) =>
        this.#apply((workspace) => mapWorkspaceMedia(workspace, (value) => moved.get(value))),
      onEnd: (hasFailed) => {
        if (!this.#isDisposed && !hasFailed) this.#pushAfter(timing.afterPictures);
        this.#report();
      },
    });
    this.#turns = new TaskTurns(
      {
        pull: () => this.#pullIfNeeded(),
        push: () => this.#pushOnce(),
        mustPull: () => this.#progress.mustPullFirst,
        onRefused: (status) => (status === 403 ? this.#stopWriting() : options.host.onRemoved()),
        onTurn: () => {
          // What gets through shows that the line is back.
          if (this.#wasLost && !this.#isInStep && !this.#turns.failure) this.#connection.wake();
          this.#report();
        },
      },
      timing,
    );
    const handler = {
      onHello: (again: boolean) => {
        // What was told while nobody listened is lost.
        if (again) options.host.onTeamChanged();
        this.#askForAll();
      },
      onChanged: (seq: number) => {
        this.#progress.hearOf(seq);
        void this.#turns.ask("pull");
      },
      onLost: () => {
        this.#wasLost = true;
        this.#isInStep = false;
        this.#report();
      },
    };
    this.#connection = new TeamConnection(apiPath`/api/teams/${options.teamId}`, options, handler, timing);
  }

  #createSeals(): DocumentSeals {
    const { teamId, key, person } = this.#options;
    return new DocumentSeals(teamId, key, this.#copy, async (titles) => !!(await person?.askToTake(titles)));
  }

  // Beginning and end

  async load(onPart?: (pages: number) => void): Promise<WorkspaceLoad> {
    this.#copy = new ServerCopy();
    this.#patches = new PagePatches(this.#copy, this.#longestWhole);
    this.#seals = this.#createSeals();
    this.#progress = new PullProgress();
    const docs: Doc[] = [];
    for await (const answer of pullEverything(this.#options.api, this.#options.teamId)) {
      this.#takeForm(answer);
      this.#progress.resume(answer);
      this.#seals.begin(answer.docs);
      for (const doc of answer.docs) docs.push(doc);
      if (answer.more) onPart?.(docs.length);
    }
    const { documents, damaged } = await this.#seals.openAll(docs);
    if (damaged.length > 0 && !documents.some((document) => document.kind === "meta" || document.page)) {
      throw new Error("Your notes key does not open this workspace");
    }
    this.#noteDamaged(damaged);
    const content = this.#copy.fill(documents);
    const recent = Date.now() - longestUnsettled;
    this.#repeated.note(
      Object.values(content.pages).flatMap(({ id, updatedAt = 0 }) => (updatedAt > recent ? id : [])),
    );
    this.#seals.markSealed();
    return { ...content, empty: documents.length + damaged.length === 0 };
  }

  replay(load: WorkspaceLoad, drafts: readonly SyncDraft[]): WorkspaceLoad {
    return this.#copy.replay(load, drafts);
  }

  resume(state: SavedSyncState, workspace: Workspace): boolean {
    // Only a full load finds what is still readable on the server.
    if (this.#options.key && !this.#seals.isFullySealed()) return false;
    this.#copy.restore(state, workspace);
    this.#progress.resume(state.later ?? state);
    return true;
  }

  exportState(after?: number): SavedSyncState {
    if (!this.#latest) throw new Error("There is nothing to keep before the start");
    // The next start shall know, too, that something is still sealed.
    const beforeDamaged = Array.from(this.#damaged.values(), ({ seq }) => seq - 1);
    const { cursor, restored } = this.#progress;
    return {
      teamId: this.#options.teamId,
      cursor: Math.min(cursor, ...beforeDamaged),
      restored,
      ...this.#copy.export(this.#latest, after),
    };
  }

  get revision(): number {
    return this.#copy.revision;
  }

  start(workspace: Workspace): void {
    this.#latest = workspace;
    this.#drafts.renew();
    this.#connection.open();
    if (typeof window !== "undefined") {
      window.addEventListener("online", this.#wake);
      document.addEventListener("visibilitychange", this.#wake);
    }
    this.schedulePush(workspace);
  }

  dispose(): void {
    if (this.#isDisposed) return;
    const hasUnsent = !this.#isReadOnly && this.#hasUnsent();
    this.#drafts.finish();
    this.#isDisposed = true;
    for (const timer of Object.values(this.#timers)) clearTimeout(timer);
    if (typeof window !== "undefined") {
      window.removeEventListener("online", this.#wake);
      document.removeEventListener("visibilitychange", this.#wake);
    }
    this.#repeated.stop();
    this.#connection.close();
    this.#turns.end();
    // One that never began knows nothing of what waits.
    if (this.#latest) this.#noteWaiting(hasUnsent);
    if (hasUnsent) void this.#turns.ask("push");
  }

  /** The network is back, or the person is. */
  readonly #wake = (): void => {
    if (document.visibilityState === "hidden") return;
    this.#turns.startAnew();
    this.#connection.wake();
    this.#askForAll();
  };

  setPage(pageId: Id | null): void {
    this.#connection.setPage(pageId);
  }
  sendCursor(anchor: CursorAnchor): void {
    this.#connection.sendCursor(anchor);
  }

  #stop(name: TimerName): void {
    clearTimeout(this.#timers[name]);
    this.#timers[name] = undefined;
  }

  #after(name: TimerName, delay: number, run: () => void): void {
    this.#stop(name);
    this.#timers[name] = setTimeout(() => {
      this.#timers[name] = undefined;
      run();
    }, delay);
  }

  // Pulling

  #askForAll(): void {
    this.#progress.loseTrack();
    void this.#turns.ask("pull", "push");
  }

  async #pullIfNeeded(): Promise<void> {
    if (!this.#progress.isPullNeeded) return;
    this.#progress.begin();
    try {
      await this.#pullAll();
    } catch (error) {
      this.#progress.loseTrack();
      throw error;
    }
  }

  async #pullAll(): Promise<void> {
    for (let more = true; more && !this.#isDisposed; ) {
      const answer = await this.#pull();
      if (this.#meetsRestore(answer)) continue;
      await this.#take(answer);
      more = answer.more || this.#progress.has("missing base");
    }
    if (this.#isDisposed) return;
    if (this.#progress.complete()) this.#apply((workspace) => this.#copy.settle(workspace));
    this.#copy.beInStep();
    if (this.#progress.completeRestore()) this.#options.person?.tellRestored();
    this.#isInStep = this.#connection.id !== null;
    // A push that failed has its own time for the next try.
    if (this.#latest && !this.#turns.failure) this.schedulePush(this.#latest);
  }

  /** Whether the server was brought back from a backup since: then everything must be fetched from it anew. */
  #meetsRestore(answer: PullAnswer | PushAnswer): boolean {
    if (!this.#progress.meetsRestore(answer)) return false;
    this.#copy.beginRestore();
    return true;
  }

  async #pull(): Promise<PullAnswer> {
    const form = this.#progress.has("missing base") ? "" : "&patches=on";
    const path = syncPath(this.#options.teamId, `&since=${this.#progress.cursor}${form}`);
    const signal = AbortSignal.timeout(this.#timing.requestTimeout);
    const answer = (await this.#options.api.get(path, { signal })) as PullAnswer;
    this.#progress.forget("missing base");
    this.#takeForm(answer);
    return answer;
  }

  #takeForm({ patches }: PullAnswer): void {
    if (patches) this.#patches.areTaken = true;
  }

  /** Merges one answer; the cursor moves on only past what was taken. */
  async #take({ docs, cursor }: PullAnswer): Promise<void> {
    const { documents, damaged, lacksWhole, lost } = await this.#seals.open(docs);
    if (this.#isDisposed) return;
    this.#putAside(lost);
    if (lacksWhole) return this.#progress.note("missing base");
    for (const document of documents) this.#damaged.delete(documentKey(document));
    await this.#integrate(documents);
    // A document that does not open is tried once more, then the rest goes on without it.
    const unknown = damaged.filter((doc) => this.#damaged.get(documentKey(doc))?.version !== doc.version);
    this.#noteDamaged(unknown);
    const [first] = unknown;
    this.#progress.advance(first ? first.seq - 1 : cursor);
    if (first) throw new Error("A page could not be opened");
  }

  /** What only the server calls deleted goes into the trash, with its sub-pages, unless somebody wrote in it here. */
  #putAside(lost: readonly Id[]): void {
    if (lost.length === 0) return;
    const titles: string[] = [];
    const ids = new Set(lost);
    this.#apply((workspace) => {
      const isUnchanged = (id: Id) => this.#copy.known(id)?.page === workspace.pages[id];
      const isTop = (id: Id) => !ids.has(workspace.pages[id]?.parentId ?? "");
      return lost
        .filter((id) => isTop(id) && isUnchanged(id))
        .reduce((now, id) => {
          const page = now.pages[id];
          if (page) titles.push(page.title);
          return moveToTrash(now, id);
        }, workspace);
    });
    if (titles.length > 0) this.#options.person?.tellTrashed(titles);
  }

  #noteDamaged(docs: readonly Doc[]): void {
    for (const { version, seq, ...doc } of docs) this.#damaged.set(documentKey(doc), { version, seq });
  }

  async #integrate(documents: readonly ServerDocument[]): Promise<void> {
    if (!documents.some((document) => this.#copy.isNews(document))) return;
    await merging.fetch();
    if (this.#isDisposed) return;
    this.#progress.note("unsettled merge");
    this.#repeated.note(documents.flatMap(({ kind, id }) => (kind === "page" ? id : [])));
    this.#apply((workspace) => this.#copy.integrate(workspace, documents));
  }

  #apply(change: (workspace: Workspace) => Workspace): void {
    this.#options.host.apply((workspace) => {
      this.#latest = change(workspace);
      return this.#latest;
    });
  }

  // Pushing

  schedulePush(workspace: Workspace): void {
    // What others changed is known already. It is no reason to wait longer: in a class there is always more of it.
    const isEdit = workspace !== this.#latest;
    this.#latest = workspace;
    if (this.#isDisposed) return;
    if (this.#isReadOnly) {
      this.#drafts.soon();
      return;
    }
    // While something is known to wait, nothing needs to be compared at every key.
    this.#isDirty ||= this.#hasUnsent();
    if (this.#isDirty) {
      if (isEdit || !this.#timers.push) this.#pushAfter(this.#timing.pushDebounce);
      this.#drafts.soon();
    }
    this.#report();
  }

  #pushAfter(delay: number): void {
    const now = Date.now();
    this.#firstDirtyAt ||= now;
    const longest = Math.max(0, this.#firstDirtyAt + this.#timing.pushMaxDelay - now);
    this.#after("push", Math.min(delay, longest), () => void this.#turns.ask("push"));
  }

  #sendable(workspace: Workspace): PendingChange[] {
    return this.#held.sendable([...this.#copy.changes(workspace)]);
  }

  #hasUnsent(): boolean {
    if (!this.#latest) return false;
    if (this.#held.reason) return this.#sendable(this.#latest).length > 0;
    return !this.#copy.changes(this.#latest).next().done;
  }

  hasPending(): boolean {
    return this.#latest !== null && (this.#pictures.uploading !== null || this.#hasUnsent());
  }

  async flush(): Promise<void> {
    if (this.#isDisposed || !this.#latest) return;
    await this.#turns.ask("push");
    if (!this.#pictures.uploading) return;
    await this.#pictures.uploading;
    await this.#turns.ask("push");
  }

  #noteWaiting(isWaiting: boolean): void {
    noteWaiting(this.#person ?? "", this.#options.teamId, isWaiting);
  }

  async #pushOnce(): Promise<void> {
    if (!this.#latest || this.#isReadOnly) return;
    // They wait on the device until that person is back.
    if (keptTeams.person !== this.#person) return this.#drafts.now();
    this.#stop("push");
    this.#firstDirtyAt = 0;
    try {
      const changes = this.#copy.withoutEqual(this.#sendable(this.#latest));
      this.#isDirty = changes.length > 0;
      this.#report();
      const ready = this.#isDisposed ? changes : this.#pictures.setAside(changes);
      const seal = (change: PendingChange) => this.#seals.seal(change, this.#patches.patchFor(change));
      const { send, unsendable } = await choosePushBatch(ready, seal, {
        budget: this.#budget,
        othersWait: ready.length < changes.length,
      });
      for (const change of unsendable) this.#held.hold(change, whyUnsendable(change));
      if (send.length > 0) await this.#send(send);
      // Until nothing is left that could go: every pass sends something or holds it back.
      if (send.length + unsendable.length > 0 && !this.#isDisposed) void this.#turns.ask("push");
    } finally {
      if (this.#isDisposed) this.#drafts.now();
      else this.#drafts.afterPush();
      if (!this.#hasUnsent()) this.#noteWaiting(false);
    }
  }

  async #send(batch: SealedChange[]): Promise<void> {
    const origin = this.#copy.beginPush(batch.map(({ change }) => change));
    // The server must tell this connection, too: other tabs listen to it.
    const start = JSON.stringify({ connectionId: null, origin }).slice(0, -1);
    const text = `${start},"changes":[${batch.map((one) => one.text).join()}]}`;
    const body = new JsonText(text, this.#options.key !== null);
    const signal = AbortSignal.timeout(this.#timing.requestTimeout);
    let answer: PushAnswer;
    try {
      answer = (await this.#options.api.post(syncPath(this.#options.teamId), body, { signal })) as PushAnswer;
    } catch (error) {
      const isRefused = error instanceof ApiError && error.status >= 400 && error.status < 500;
      if (isRefused) for (const { change } of batch) this.#copy.withdraw(change);
      else this.#progress.note("uncertain push");
      // A slow connection gets smaller parcels.
      if (signal.aborted) this.#budget = Math.max(smallestBudget, this.#budget / 2);
      throw error;
    }
    this.#refusals = 0;
    this.#budget = Math.min(pushBudget, this.#budget * 2);
    const isRestored = this.#meetsRestore(answer);
    const conflicts: Doc[] = [];
    for (const [index, { change, sealEnd }] of batch.entries()) {
      const result = answer.results[index] as ChangeResult;
      if (result.status === "conflict" && isRestored) this.#copy.withdraw(change);
      else if (result.status === "conflict") conflicts.push(result);
      else if (result.status === "ok") this.#copy.accept(change, result.version, sealEnd);
      else {
        this.#copy.withdraw(change);
        if (result.reason === "patch") this.#patches.refuse(change.id);
        else this.#held.hold(change, result.reason === "too_large" ? whyTooLarge(change) : couldNotSync);
      }
    }
    this.#seals.markSealed();
    if (isRestored) {
      this.#progress.note("uncertain push");
      void this.#turns.ask("pull");
      return;
    }
    this.#progress.acknowledge(answer);
    if (this.#progress.cursor === answer.seq) this.#copy.beInStep();
    if (conflicts.length > 0) await this.#resolve(conflicts, batch);
  }

  /** Merges what the server holds instead; the next pass sends the result. */
  async #resolve(conflicts: Doc[], batch: SealedChange[]): Promise<void> {
    const { documents, damaged, lacksWhole, lost } = await this.#seals.open(conflicts);
    if (this.#isDisposed) return;
    this.#putAside(lost);
    if (lacksWhole) this.#progress.note("missing base");
    const unreadable = new Set(damaged.map(documentKey));
    for (const { change } of batch) {
      if (unreadable.has(documentKey(change))) this.#held.hold(change, couldNotSync);
    }
    const brings = documents.some((document) => this.#copy.isNews(document));
    await this.#integrate(documents);
    // The same push would meet the same conflicts at once, and for ever.
    if (!brings && !lacksWhole && damaged.length === 0 && conflicts.length === batch.length) {
      throw new Error("The server refuses what is based on its own state");
    }
  }

  drafts(): SyncDraft[] {
    return this.#latest ? this.#copy.drafts(this.#latest) : [];
  }

  saveDraftsNow(leaving = false): void {
    if (leaving && this.#latest) this.#noteWaiting(!this.#isReadOnly && this.#hasUnsent());
    this.#drafts.now(leaving);
  }

  // Rights and states

  setWritable(writable: boolean): void {
    if (!writable) {
      this.#isReadOnly = true;
      this.#stop("push");
      this.#stop("resume");
      this.#report();
    } else if (this.#isReadOnly) {
      // A server that refuses although the record allows it is asked less and less often.
      const { firstRetry, longestRetry } = this.#timing;
      const pause = this.#refusals && Math.min(longestRetry, firstRetry * 2 ** (this.#refusals - 1));
      this.#after("resume", pause, () => this.#resumeWriting());
    }
  }

  #resumeWriting(): void {
    this.#isReadOnly = false;
    this.#turns.forgetFailures();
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
    if (this.#isReadOnly) return { state: "readonly", detail: this.#hasUnsent() ? "unsent" : undefined };
    if (this.#turns.failure) return this.#turns.failure;
    if (!this.#isInStep) return { state: this.#wasLost ? "offline" : "connecting" };
    if (this.#isDirty || this.#pictures.uploading) return { state: "syncing" };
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
