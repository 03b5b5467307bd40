import { NewerForm } from "../../api/contract/spokenForm.ts";
import { type Author, type ChangeOrigin, findRefusal, Refusal } from "../../model/changeGate.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import { withLocksOf } from "../../model/pageLocks.ts";
import type { Time, Workspace } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import { desktop } from "../../platform/shell.ts";
import { compositionNow } from "../../ui/composition.ts";
import { keepCaret } from "../../ui/fields/keepCaret.ts";
import { setStarterFlag } from "../device/workspaceForms.ts";
import type { TeamFileStore } from "../files/teamFileStore.ts";
import {
  type CloudSyncSource,
  type CursorAnchor,
  unnamedCloudCopy,
  type WorkspaceSource,
} from "../syncContract.ts";
import { DeviceHome } from "./deviceHome.ts";
import { TeamHome } from "./teamHome.ts";
import { type TravelResult, UndoHistory, type Way } from "./undoHistory.ts";
import {
  isDocumentChange,
  isLockChange,
  isNewPreview,
  isPageTreeChange,
  isSameDocument,
  isTextEdit,
  isWriting,
} from "./workspaceChanges.ts";
import type { HomeHost, SaveResult, WorkspaceHome, WorkspaceStatus } from "./workspaceHome.ts";

/** Who changes the notes is the person when it is left out. All others are answered why they are refused. */
export interface UpdateOptions extends Partial<ChangeOrigin> {
  /**
   * "record" makes a step of undo, "coalesce" joins the step of an edit just before (for typing), and
   * "skip" leaves undo alone. "edit" is for whatever people do in a page: it joins as long as only texts and
   * values of one page differ, and is a step by itself otherwise. "lasting" is for what comes from elsewhere: it
   * stays when earlier steps are undone. The code that merges must be there for it.
   */
  history?: "record" | "coalesce" | "skip" | "edit" | "lasting";
  /** For "lasting": goes on with this edit (`latestEdit`), and is undone together with it. */
  partOf?: number;
}

type Change = Workspace | readonly [Workspace, unknown];

/** What an update hands out beside the new workspace. */
type ResultOf<Answer> = Answer extends readonly [Workspace, infer Result] ? Result | undefined : undefined;

/** Without a letter for so long, somebody has paused. */
const writingPause = 300;

const firstStatus: WorkspaceStatus = {
  loading: true,
  loadError: null,
  saveState: "saved",
  unsavedPage: undefined,
  saveProblem: undefined,
  syncState: "connecting",
  syncDetail: undefined,
  presence: [],
  readOnly: false,
  cloudActive: false,
  canUndo: false,
  canRedo: false,
};

/**
 * The one owner of the open workspace. Whoever changes it says how, and the change runs at once on the
 * newest state; whoever shows it subscribes.
 */
export class WorkspaceStore {
  #source: WorkspaceSource;
  #files: TeamFileStore | null;
  readonly #sync: CloudSyncSource;
  readonly #now: () => Time;
  readonly #history = new UndoHistory();
  readonly #listeners = new Set<() => void>();
  readonly #refusalListeners = new Set<(refusal: Refusal) => void>();
  readonly #ownChangeListeners = new Set<(before: Workspace) => void>();
  #workspace: Workspace | null = null;
  #settled: Workspace | null = null;
  #settling: ReturnType<typeof setTimeout> | undefined;
  #status = firstStatus;
  #home: WorkspaceHome | null = null;
  /** Changes are taken only between the end of a load and the end of its home. */
  #isLoaded = false;
  #stopPreparing: Unsubscribe | undefined;

  constructor(
    source: WorkspaceSource,
    files: TeamFileStore | null,
    sync: CloudSyncSource,
    now: () => Time = Date.now,
  ) {
    this.#source = source;
    this.#files = files;
    this.#sync = sync;
    this.#now = now;
    this.#status = { ...firstStatus, readOnly: isViewer(source) };
  }

  /** The newest workspace, null until the first load ends. Read it inside an update, never before an `await`. */
  get workspace(): Workspace | null {
    return this.#workspace;
  }
  /**
   * The workspace for whatever stands around the text that is being written: as new as `workspace`, but
   * for the words, which follow when the writing pauses.
   */
  get settled(): Workspace | null {
    return this.#settled;
  }
  /** A new object whenever something in it changed. */
  get status(): WorkspaceStatus {
    return this.#status;
  }

  /** Told after every change of the workspace or its status. */
  subscribe = (listener: () => void): Unsubscribe => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /**
   * Changes the workspace. The function runs once, at once, on the newest workspace; it may hand a
   * result out beside the new workspace. A change that locks or rights forbid is refused as a whole: then
   * the result is undefined for the person, who is told by `followRefusals`, and a `Refusal` for all others.
   */
  update<Answer extends Change>(
    change: (workspace: Workspace) => Answer,
    options?: UpdateOptions & { by?: "person" },
  ): ResultOf<Answer>;
  update<Answer extends Change>(
    change: (workspace: Workspace) => Answer,
    options: UpdateOptions & { by: Author },
  ): ResultOf<Answer> | Refusal;
  update(
    change: (workspace: Workspace) => Change,
    { history = "record", partOf, by = "person", notesUnlocked }: UpdateOptions = {},
  ): unknown {
    const result = this.#update(change, { history, partOf }, { by, notesUnlocked });
    if (!(result instanceof Refusal) || by !== "person") return result;
    this.#tellRefusal(result);
    return undefined;
  }

  #tellRefusal(refusal: Refusal): Refusal {
    for (const listener of [...this.#refusalListeners]) listener(refusal);
    return refusal;
  }

  /** Told whenever something that the person does is refused, at every letter if need be. */
  followRefusals = (listener: (refusal: Refusal) => void): Unsubscribe => {
    this.#refusalListeners.add(listener);
    return () => this.#refusalListeners.delete(listener);
  };

  #update(
    change: (workspace: Workspace) => Change,
    { history, partOf }: Pick<UpdateOptions, "history" | "partOf">,
    origin: ChangeOrigin,
  ): unknown {
    const current = this.#workspace;
    if (!current || !this.#isLoaded) return new Refusal("closed");
    const answer = change(current);
    const [next, result] = isAnswerWithResult(answer) ? answer : [answer, undefined];
    if (next === current) return result;
    const refusal = this.#refuse(current, next, origin);
    if (refusal) return refusal;
    if (isDocumentChange(current, next)) {
      if (this.#source.kind === "local") setStarterFlag(this.#source.owner, false);
      if (history === "lasting") this.#history.noteRemoteChange(current, next, partOf);
      const joins = history === "coalesce" || (history === "edit" && isTextEdit(current, next));
      const leavesUndo = history === "skip" || history === "lasting";
      const isStep =
        !leavesUndo && !(history === "edit" && (isNewPreview(current, next) || isLockChange(current, next)));
      if (isStep) this.#history.record(current, joins, this.#now(), compositionNow());
    }
    this.#publishOwn(next, current);
    return result;
  }

  /** Told after every change that was made here, and not of those that others made, with the notes before it. */
  followOwnChanges = (listener: (before: Workspace) => void): Unsubscribe => {
    this.#ownChangeListeners.add(listener);
    return () => this.#ownChangeListeners.delete(listener);
  };

  #publishOwn(next: Workspace, before: Workspace): void {
    this.#publish(next);
    for (const listener of [...this.#ownChangeListeners]) listener(before);
  }

  /** The gate: whatever somebody changes here passes it. */
  #refuse(current: Workspace, next: Workspace, origin: ChangeOrigin): Refusal | null {
    if (this.#status.readOnly && isPageTreeChange(current, next)) return new Refusal("viewer");
    return findRefusal(current, next, origin);
  }

  undo = (): TravelResult => this.#travel("undo");
  redo = (): TravelResult => this.#travel("redo");

  /** Names the edit that undo would take back next. */
  get latestEdit(): number | undefined {
    return this.#history.latestEdit;
  }
  /** False once an edit was undone. */
  isInForce = (edit: number): boolean => this.#history.isInForce(edit);

  /** Keeps the next edit from joining the one before: two cells written in haste are two steps. */
  startUndoStep = (): void => this.#history.startNewStep();

  #travel(way: Way): TravelResult {
    const current = this.#workspace;
    if (!current || !this.#isLoaded) return false;
    for (;;) {
      const step = this.#history.stateFor(way, current);
      if (!step) break;
      const refusal = this.#refuse(current, step, { by: "undo" });
      if (refusal) return this.#tellRefusal(refusal);
      // Settings and the list of recent pages are no work that anybody wants to undo.
      const { settings, recents } = current;
      const name = accountName(this.#source) === undefined ? step.name : current.name;
      const next = { ...step, pages: withLocksOf(current.pages, step.pages), settings, recents, name };
      if (isSameDocument(current, next)) {
        this.#history.skip(way);
        continue;
      }
      if (way === "undo") this.#history.goBack(current);
      else this.#history.goForward(current);
      this.#publishOwn(next, current);
      return true;
    }
    const { canUndo, canRedo } = this.#history;
    this.#report({ canUndo, canRedo });
    return false;
  }

  /** Loads the workspace and keeps it until `close`; to be called once the screen shows it. */
  open = (): void => {
    if (this.#home) return;
    if (typeof window !== "undefined") {
      window.addEventListener("beforeunload", this.#onLeaving);
      window.addEventListener("pagehide", this.#onLeaving);
      document.addEventListener("visibilitychange", this.#onHidden);
      this.#stopPreparing = desktop()?.onClosing?.(this.saveNow);
    }
    this.#load();
  };

  close = (): void => {
    if (typeof window !== "undefined") {
      window.removeEventListener("beforeunload", this.#onLeaving);
      window.removeEventListener("pagehide", this.#onLeaving);
      document.removeEventListener("visibilitychange", this.#onHidden);
      this.#stopPreparing?.();
    }
    this.#closeHome();
  };

  retryLoad = (): void => {
    this.#closeHome();
    this.#load();
  };

  /** The account knows something new of the same workspace: its record, its key, its cloud copy. */
  setSource(source: WorkspaceSource, files: TeamFileStore | null): void {
    if (source === this.#source && files === this.#files) return;
    this.#source = source;
    this.#files = files;
    this.#report({ readOnly: isViewer(source) });
    if (!this.#home) return;
    if (!this.#home.update(source)) {
      this.retryLoad();
      return;
    }
    this.#takeName();
  }

  #takeName(): void {
    const current = this.#workspace;
    const name = accountName(this.#source);
    if (name !== undefined && current && this.#isLoaded && current.name !== name)
      this.#publish({ ...current, name });
  }

  #load(): void {
    const home = this.#createHome();
    this.#home = home;
    this.#report({ loading: true, loadError: null, saveProblem: undefined });
    home.load().then(
      (workspace) => {
        if (this.#home !== home) return;
        this.#history.clear();
        this.#workspace = workspace;
        this.#settle();
        this.#isLoaded = true;
        this.#status = { ...this.#status, loading: false, canUndo: false, canRedo: false };
        home.start(workspace);
        this.#tell();
        this.#takeName();
      },
      (error: unknown) => {
        if (this.#home !== home) return;
        const otherwise =
          this.#source.kind === "team" ? "Could not open this workspace" : "Your notes could not be read";
        const loadError = (error instanceof Error && error.message) || otherwise;
        const saveProblem = error instanceof NewerForm ? "outdated" : undefined;
        this.#report({ loading: false, loadError, saveProblem });
      },
    );
  }

  #createHome(): WorkspaceHome {
    const isCurrent = () => this.#home === home;
    const host: HomeHost = {
      current: () => (this.#isLoaded && isCurrent() ? this.#workspace : null),
      applyRemote: (change) => {
        if (isCurrent()) this.#applyRemote(change);
      },
      report: (status) => {
        if (isCurrent()) this.#report(status);
      },
    };
    const [source, sync] = [this.#source, this.#sync];
    const files = () => this.#files;
    const home: WorkspaceHome =
      source.kind === "team"
        ? new TeamHome(source, files, sync, host)
        : new DeviceHome(source, files, sync, host);
    return home;
  }

  #closeHome(): void {
    this.#settle();
    this.#home?.close();
    this.#home = null;
    this.#isLoaded = false;
  }

  #applyRemote(change: (workspace: Workspace) => Workspace): void {
    const current = this.#workspace;
    if (!current || !this.#isLoaded) return;
    const next = change(current);
    if (next === current) return;
    this.#history.noteRemoteChange(current, next);
    keepCaret();
    this.#publish(next);
  }

  #publish(workspace: Workspace): void {
    const before = this.#workspace;
    this.#workspace = workspace;
    if (before && isWriting(before, workspace)) {
      clearTimeout(this.#settling);
      this.#settling = setTimeout(() => {
        this.#settle();
        this.#tell();
      }, writingPause);
    } else this.#settle();
    const { canUndo, canRedo } = this.#history;
    if (canUndo !== this.#status.canUndo || canRedo !== this.#status.canRedo) {
      this.#status = { ...this.#status, canUndo, canRedo };
    }
    this.#home?.changed(workspace);
    this.#tell();
  }

  #settle(): void {
    clearTimeout(this.#settling);
    this.#settled = this.#workspace;
  }

  #report(status: Partial<WorkspaceStatus>): void {
    const isNews = Object.entries(status).some(
      ([key, value]) => this.#status[key as keyof WorkspaceStatus] !== value,
    );
    if (!isNews) return;
    this.#status = { ...this.#status, ...status };
    this.#tell();
  }

  #tell(): void {
    for (const listener of [...this.#listeners]) listener();
  }

  /** Saves and sends at once. */
  saveNow = async (): Promise<SaveResult> => (this.#isLoaded && this.#home?.saveNow()) || "failed";

  /** What was written in a workspace on the server that it has not got. */
  unsent = (): SyncDraft[] => (this.#isLoaded && this.#home?.drafts?.()) || [];

  /** Tells the other members which page is open here. */
  setPresencePage = (pageId: string | null): void => this.#home?.setPage?.(pageId);
  sendCursor = (anchor: CursorAnchor): void => this.#home?.sendCursor?.(anchor);

  readonly #onLeaving = (event: Event): void => {
    const wouldLose = this.#isLoaded && this.#home?.leave();
    if (wouldLose && event.type === "beforeunload") event.preventDefault();
  };

  /** A hidden page may be ended without another word; a window of the desktop shell is told first. */
  readonly #onHidden = (): void => {
    if (document.visibilityState === "hidden" && !desktop() && this.#isLoaded) this.#home?.leave();
  };
}

/** Earlier versions named new cloud copies in the language of the interface. */
const unnamedCloudCopies: readonly (string | undefined)[] = [unnamedCloudCopy, "سحابتي"];

/** The name that the account knows the notes by; undefined while this device alone names them. */
function accountName(source: WorkspaceSource): string | undefined {
  const name = source.kind === "team" ? source.team.name : source.cloud?.team.name;
  return source.kind === "local" && unnamedCloudCopies.includes(name) ? undefined : name;
}

function isViewer(source: WorkspaceSource): boolean {
  return source.kind === "team" && source.team.role === "viewer";
}

function isAnswerWithResult(answer: Change): answer is readonly [Workspace, unknown] {
  return Array.isArray(answer);
}
