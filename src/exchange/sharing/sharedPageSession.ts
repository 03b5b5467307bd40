import { ApiError, errorText } from "../../api/apiError.ts";
import type { PersonName, SharedPageRecord, ShareRole } from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { innerLists } from "../../model/blocks/blockWalk.ts";
import { soundPage } from "../../model/blocks/foreignBlocks.ts";
import { hasSameSignature } from "../../model/blocks/signature.ts";
import { randomTail } from "../../model/ids.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import { mergePage } from "../../model/merge/mergePages.ts";
import type { Block, Page, PageComment, Workspace } from "../../model/records.ts";
import { merging } from "../../store/merging.ts";
import { type EditHistory, UndoHistory } from "../../store/workspace/undoHistory.ts";
import { keepCaret } from "../../ui/fields/keepCaret.ts";
import { onePageWorkspace } from "./onePageWorkspace.ts";
import { forgetSeenPage, keepSeenPage, readSeenPage } from "./seenPages.ts";
import { fetchSharedPage, type SharedPageRef, saveSharedPage } from "./sharingRequests.ts";
import {
  forgetUnsentEdits,
  keepUnsentEdits,
  listUnsentEdits,
  readUnsentEdits,
  type SentPage,
} from "./unsentEdits.ts";

export interface SharedPageState {
  /** Null until the page has come. */
  page: Page | null;
  teamName: string;
  role: ShareRole;
  /** Whom the page names by their ids. */
  people: readonly PersonName[];
  /** Why the page cannot be shown, as a sentence. */
  problem: string | null;
  /** The page is shared no more. What was not sent by then is still in `page`. */
  isGone: boolean;
  hasUnsentEdits: boolean;
  /** The page as the person wrote it, when they may no longer write there and not all of it was sent by then. */
  refused: Page | null;
  /** The server could not be asked lately: the page is as it was then, with what was written since. */
  isOffline: boolean;
}

/*
 * A second client of sync, smaller than `cloud/sync`, since whoever was given one page is no member of its workspace.
 * The server tells them of no other page and holds no event stream open for them, so that this one asks now and then.
 * It sends the page whole, and with it the version that it was written on: when that is no longer the newest, the
 * answer is the newer page, to be joined here. The right to it may be lowered or end at any time; what could not be
 * sent by then stays with the person. Both take their own words for their own by the pushes that a page names.
 */

const pollEvery = 5000;
const calmBeforeSave = 700;
/** What is written waits no longer than this, also when somebody never pauses. */
const longestWait = 5000;
/** How long news may wait until they are kept for a start without a connection. */
const calmBeforeKeeping = 3000;
/** Between tries that fail; the last pause repeats. */
const pauses = [2000, 4000, 8000, 16_000, 30_000];

export interface SessionOptions {
  api: ServerClient;
  userId: string;
  /** Says a sentence to the person. */
  notify(message: string): void;
  /** Told after every edit that the person makes. */
  onEdited?(session: SharedPageSession, before: Workspace, after: Workspace): void;
}

/**
 * A page of another workspace while somebody reads or edits it here. What is written goes to the server soon
 * after; until the server has it, it stays on this device, whatever happens to the window or the connection.
 */
export class SharedPageSession implements EditHistory {
  readonly #ref: SharedPageRef;
  readonly #options: SessionOptions;
  readonly #listeners = new Set<() => void>();
  #state: SharedPageState = {
    page: null,
    teamName: "",
    role: "view",
    people: [],
    problem: null,
    isGone: false,
    hasUnsentEdits: false,
    refused: null,
    isOffline: false,
  };
  /** The page as the server had it last. */
  #base: { version: number; page: Page } | null = null;
  readonly #history = new UndoHistory();
  readonly #sender = randomTail(12);
  #pushes = 0;
  /** Sent without an answer: the server may have taken it. */
  #sent: SentPage | null = null;
  #saving: Promise<void> | null = null;
  #failures = 0;
  #isClosed = false;
  #pollTimer: ReturnType<typeof setTimeout> | undefined;
  #saveTimer: ReturnType<typeof setTimeout> | undefined;
  /** When what was written first since the last save goes out at the latest. */
  #saveBy: number | undefined;
  #keepTimer: ReturnType<typeof setTimeout> | undefined;
  /** Something was kept since the start: further news may wait. */
  #isKept = false;

  constructor(ref: SharedPageRef, options: SessionOptions) {
    this.#ref = ref;
    this.#options = options;
  }

  get state(): SharedPageState {
    return this.#state;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  async open(): Promise<void> {
    const { userId } = this.#options;
    const unsent = await readUnsentEdits(userId, this.#ref);
    const seen = unsent ? null : await readSeenPage(userId, this.#ref);
    if (unsent) {
      const { base, page, sent = null, teamName, role, people = [] } = unsent;
      this.#base = base;
      this.#sent = sent;
      this.#set({ page: soundPage(this.#ref.pageId, page), teamName, role, people, hasUnsentEdits: true });
    } else if (seen) {
      const { version, teamName, role, people = [] } = seen;
      const page = soundPage(this.#ref.pageId, seen.page);
      this.#base = { version, page };
      this.#set({ page, teamName, role, people });
    }
    await this.#poll();
  }

  /** Takes what the person wrote. */
  update(page: Page): void {
    const before = this.#state.page;
    if (!before || this.#state.isGone) return;
    const workspace = onePageWorkspace(before);
    this.#history.record(workspace, hasSameSignature(before, page), Date.now());
    this.#write(page);
    this.#options.onEdited?.(this, workspace, onePageWorkspace(page));
  }

  /** Names the edit that undo would take back next. */
  get latestEdit(): number | undefined {
    return this.#history.latestEdit;
  }
  startUndoStep = (): void => this.#history.startNewStep();
  blocks = (): readonly Block[] => this.#state.page?.blocks ?? [];
  undo = (): boolean => this.#travel(this.#history.previous, (current) => this.#history.goBack(current));
  redo = (): boolean => this.#travel(this.#history.next, (current) => this.#history.goForward(current));

  #travel(step: Workspace | undefined, take: (current: Workspace) => void): boolean {
    const { page, isGone } = this.#state;
    const next = step?.pages[this.#ref.pageId];
    if (!page || !next || isGone) return false;
    take(onePageWorkspace(page));
    this.#write(next);
    return true;
  }

  #write(page: Page): void {
    this.#set({ page });
    const now = Date.now();
    this.#saveBy ??= now + longestWait;
    this.#saveAfter(this.#failures > 0 ? this.#pause() : Math.min(calmBeforeSave, this.#saveBy - now));
  }

  /** Keeps what is not sent yet, and sends it without waiting: the window may be about to close. */
  leave(): void {
    this.#keep();
    if (this.#keepTimer) this.#keepSeen(true);
    if (this.#mustSave()) this.#save();
  }

  /** Tries at once, since the connection is back. */
  retry(): void {
    this.#failures = 0;
    if (this.#mustSave()) this.#save();
    else if (!this.#isClosed) void this.#poll();
  }

  /** Ends the session once everything is sent, or kept for the next one. */
  async close(): Promise<void> {
    this.#isClosed = true;
    clearTimeout(this.#pollTimer);
    if (this.#state.isGone) {
      forgetUnsentEdits(this.#options.userId, this.#ref);
      return;
    }
    this.leave();
    while (this.#saving) await this.#saving;
    clearTimeout(this.#saveTimer);
    if (this.#keepTimer) this.#keepSeen();
  }

  #set(change: Partial<SharedPageState>): void {
    const isNews = (Object.keys(change) as (keyof SharedPageState)[]).some(
      (name) => change[name] !== this.#state[name],
    );
    if (!isNews) return;
    this.#state = { ...this.#state, ...change };
    for (const listener of this.#listeners) listener();
  }

  /** What a reader folds and unfolds is for their own eyes. */
  #mustSave(): boolean {
    const { page, role, isGone } = this.#state;
    const base = this.#base?.page;
    if (!page || !base || isGone || page === base) return false;
    if (role === "edit") return !deepEqual(page, base);
    return role === "comment" && !deepEqual(commentsIn(page), commentsIn(base));
  }

  #keep(): void {
    if (this.#state.isGone) return;
    const { userId } = this.#options;
    const hasUnsentEdits = this.#mustSave();
    const { page, teamName, role, people } = this.#state;
    if (hasUnsentEdits && page && this.#base) {
      keepUnsentEdits(userId, this.#ref, {
        base: this.#base,
        page,
        teamName,
        role,
        people,
        ...(this.#sent && { sent: this.#sent }),
      });
    } else if (this.#state.hasUnsentEdits) forgetUnsentEdits(userId, this.#ref);
    if (hasUnsentEdits !== this.#state.hasUnsentEdits) this.#set({ hasUnsentEdits });
  }

  #setBase(version: number, page: Page): void {
    this.#base = { version, page };
    this.#keepSeenSoon();
  }

  #keepSeenSoon(): void {
    this.#keepTimer ??= setTimeout(() => this.#keepSeen(), this.#isKept ? calmBeforeKeeping : 0);
  }

  #keepSeen(leaving = false): void {
    clearTimeout(this.#keepTimer);
    this.#keepTimer = undefined;
    this.#isKept = true;
    if (!this.#base || this.#state.isGone) return;
    const { teamName, role, people } = this.#state;
    void keepSeenPage(this.#options.userId, this.#ref, { ...this.#base, teamName, role, people }, leaving);
  }

  async #poll(): Promise<void> {
    clearTimeout(this.#pollTimer);
    try {
      const record = await this.#fetch();
      // While a save is under way its own answer decides.
      if (!this.#saving) this.#take(record);
      if (this.#state.hasUnsentEdits && !this.#saving && this.#failures === 0) this.#save();
    } catch (error) {
      if (isGone(error)) this.#lose(error);
      else if (this.#state.page) this.#set({ isOffline: true });
      else this.#set({ problem: "This page could not be opened. Check your connection." });
    }
    clearTimeout(this.#pollTimer);
    if (!this.#isClosed && !this.#state.isGone) {
      this.#pollTimer = setTimeout(() => void this.#poll(), pollEvery);
    }
  }

  async #fetch(): Promise<SharedPageRecord> {
    const [record] = await Promise.all([fetchSharedPage(this.#options.api, this.#ref), merging.fetch()]);
    const { teamName, role, people: named = [] } = record;
    const before = this.#state;
    const people = deepEqual(named, before.people) ? before.people : named;
    if (role !== before.role && role !== "edit" && this.#mustSave()) this.#setAside(role);
    this.#set({ teamName, role, people, problem: null, isOffline: false });
    if (this.#state !== before) this.#keepSeenSoon();
    return record;
  }

  /**
   * The person may no longer write here: the page goes on as the server has it, and what they wrote last waits for
   * them, here and in later windows, until they let go of it.
   */
  #setAside(role: ShareRole): void {
    const { page, teamName, role: held, people } = this.#state;
    const base = this.#base;
    if (!page || !base) return;
    keepUnsentEdits(this.#options.userId, this.#ref, { base, page, teamName, role: held, people });
    this.#history.clear();
    this.#sent = null;
    this.#failures = 0;
    const shown = role === "comment" ? { ...base.page, comments: page.comments } : base.page;
    this.#set({ page: shown, refused: page, hasUnsentEdits: false });
  }

  /** The person needs the words no more that they could not send. */
  letGo = (): void => {
    this.#set({ refused: null });
    forgetUnsentEdits(this.#options.userId, this.#ref);
  };

  /** Joins what is written here with a newer page of the server. */
  #take({ version, page: sent, pushes }: Pick<SharedPageRecord, "version" | "page" | "pushes">): void {
    if (this.#base && version <= this.#base.version) return;
    const remote = soundPage(this.#ref.pageId, sent);
    const { page } = this.#state;
    // Own words that came back are no one else's.
    const base = (this.#isTaken(pushes) ? this.#sent?.page : null) ?? this.#base?.page;
    this.#sent = null;
    const isEdited = page !== null && base !== undefined && page !== base && !deepEqual(page, base);
    const next = isEdited ? mergePage(base, page, remote) : remote;
    this.#setBase(version, remote);
    if (page) this.#history.noteRemoteChange(onePageWorkspace(page), onePageWorkspace(next));
    keepCaret();
    this.#set({ page: next });
  }

  #isTaken = (pushes: SharedPageRecord["pushes"] = []) =>
    pushes.some(([sender, push]) => sender === this.#sent?.origin[0] && push === this.#sent.origin[1]);

  #pause = () => pauses[Math.min(this.#failures, pauses.length) - 1] ?? calmBeforeSave;

  #saveAfter(wait: number): void {
    clearTimeout(this.#saveTimer);
    this.#saveTimer = setTimeout(() => this.#save(), wait);
  }

  #save(): void {
    clearTimeout(this.#saveTimer);
    if (this.#saving) return;
    this.#saveBy = undefined;
    if (!this.#mustSave()) {
      this.#keep();
      return;
    }
    this.#saving = this.#send().finally(() => {
      this.#saving = null;
      this.#keep();
      if (!this.#mustSave()) return;
      // What was written meanwhile follows at once; a closed page leaves the rest to the next session.
      if (this.#failures === 0) this.#save();
      else if (!this.#isClosed) this.#saveAfter(this.#pause());
    });
  }

  async #send(): Promise<void> {
    try {
      if (this.#sent) {
        this.#keep();
        // After a lost answer: what was sent then may be part of the page.
        this.#take(await this.#fetch());
      }
      const { page } = this.#state;
      const base = this.#base;
      if (!page || !base || !this.#mustSave()) return;
      this.#sent = { origin: [this.#sender, ++this.#pushes], page };
      // Should the window end before the answer, the next one knows what went out.
      this.#keep();
      const answer = await saveSharedPage(
        this.#options.api,
        this.#ref,
        page,
        base.version,
        this.#sent.origin,
      );
      if (answer.status === "ok") {
        this.#setBase(answer.version, page);
        // The right was lowered meanwhile, and the page set back to what the server had before.
        if (this.#state.refused) this.#set({ page });
      } else this.#take(answer);
      this.#sent = null;
      this.#failures = 0;
    } catch (error) {
      if (isGone(error)) return this.#lose(error);
      this.#failures++;
      if (error instanceof ApiError && error.code === "view_only") {
        // The next look at the page tells what the person may do now.
        this.#sent = null;
        void this.#poll();
        return;
      }
      const said = error instanceof ApiError && error.status > 0;
      if (!said) this.#set({ isOffline: true });
      if (this.#failures === 1) {
        this.#options.notify(
          said ? errorText(error) : "Your change could not be saved. Check your connection.",
        );
      }
    }
  }

  #lose(error: unknown): void {
    clearTimeout(this.#saveTimer);
    clearTimeout(this.#pollTimer);
    const hasUnsentEdits = this.#state.hasUnsentEdits || this.#mustSave();
    this.#set({ problem: errorText(error), isGone: true, hasUnsentEdits });
    void forgetSeenPage(this.#options.userId, this.#ref);
  }
}

/** The comments on a page and on the rows of its databases. */
const commentsIn = ({ comments = [], blocks }: Page): PageComment[] => [
  ...comments,
  ...commentsOnRows(blocks),
];

function commentsOnRows(blocks: readonly Block[]): PageComment[] {
  return blocks.flatMap((block) => [
    ...(block.type === "database" ? block.rows.flatMap(({ comments = [] }) => comments) : []),
    ...innerLists(block).flatMap(commentsOnRows),
  ]);
}

/** The right to the page was withdrawn. */
const isGone = (error: unknown) => error instanceof ApiError && error.status === 404;

/** Sends what earlier windows could not, for pages that nobody has open now. */
export async function sendUnsentEdits(
  options: SessionOptions,
  isOpen: (ref: SharedPageRef) => boolean,
): Promise<void> {
  for (const ref of listUnsentEdits(options.userId)) {
    if (isOpen(ref)) continue;
    const session = new SharedPageSession(ref, options);
    await session.open();
    // A page that is gone is left to the person: opening it shows what they wrote.
    if (!session.state.isGone) await session.close();
  }
}
