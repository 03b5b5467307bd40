import type { Id } from "../../api/contract/records.ts";
import type { PageFate } from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { randomTail } from "../../model/ids.ts";
import { findInTrash } from "../../model/operations/trash.ts";
import { changedPages, pageIn } from "../../model/pageMap.ts";
import { isPasswordLocked } from "../../model/pageRules.ts";
import type { Time, Workspace } from "../../model/records.ts";
import type { Unsubscribe } from "../../platform/desktopBridge.ts";
import {
  keepLocalEntry,
  listLocalEntries,
  readLocalEntry,
  readLocalJson,
} from "../../store/device/localEntries.ts";
import type { WorkspaceStore } from "../../store/workspace/workspaceStore.ts";

/*
 * Published pages of private notes. The server cannot see when one of them is locked, thrown away or deleted, and
 * would show its copy to everybody for ever. So this device remembers which of its pages are published, and tells
 * what it sees happen to them; what cannot be told yet waits here. It says nothing of a page that it never held:
 * that one may be on another device, or in another private workspace.
 */

/** Private notes as they are open on this device. */
export interface PrivateNotes {
  api: Pick<ServerClient, "request">;
  userId: Id;
  /** Under whom the device keeps them. */
  owner: string;
  /** The encrypted workspace that they are kept in step with. */
  teamId?: Id;
  /** Whether this device keeps them in step with that one. */
  isJoined?(): boolean;
  /** Which of the person's further private workspaces they are. */
  spaceId?: string;
  /** Whether others may have changed the notes without this device knowing. */
  isBehind(): boolean;
}

interface KnownFates extends Pick<PrivateNotes, "teamId"> {
  /** What the server was told last that the notes are called. */
  spaceId?: string;
  fates: Record<Id, PageFate>;
  /** Those that the server has not taken yet. */
  waiting: Id[];
  /** Those of them whose deletion was taken back. */
  undone?: Id[];
}

const prefixOf = (userId: Id) => `ruvel.page-fates:${userId}:`;

const readKnown = (key: string): KnownFates =>
  (readLocalJson(key) as KnownFates | null) ?? { fates: {}, waiting: [] };

/**
 * What the server calls private notes: the same on all devices that keep them in step. Notes of one device alone have a
 * name of their own, since daily notes and starter pages have the same ids on all.
 */
export function notesName({
  userId,
  owner,
  teamId,
  isJoined = () => false,
  spaceId,
}: Omit<PrivateNotes, "api" | "isBehind">): string {
  if (spaceId) return spaceId;
  const key = `ruvel.notes-name:${owner}`;
  const before = readLocalEntry(key) ?? readKnown(prefixOf(userId) + owner).teamId;
  const name = (isJoined() && teamId) || before || `device_${randomTail(12)}`;
  keepLocalEntry(key, name);
  return name;
}

function isOpenIn(workspace: Workspace, pageId: Id): boolean {
  const page = pageIn(workspace, pageId);
  return page !== undefined && !isPasswordLocked(workspace.pages, page);
}

function fateIn(workspace: Workspace, pageId: Id): PageFate | undefined {
  if (isOpenIn(workspace, pageId)) return "open";
  return pageIn(workspace, pageId) || findInTrash(workspace, pageId) ? "closed" : undefined;
}

/** Links were made before notes had names: those of one device alone are under the person's. */
const earlierName = ({ spaceId, teamId }: KnownFates): string => spaceId ?? teamId ?? "";

function createdAt(workspace: Workspace, pageId: Id): Time | undefined {
  const entry = findInTrash(workspace, pageId);
  const thrown = entry && [entry.page, ...entry.descendants].find(({ id }) => id === pageId);
  return (pageIn(workspace, pageId) ?? thrown)?.createdAt;
}

/** Tells the server, and answers which pages of these notes it knows to be published. */
async function tellWaiting(
  api: PrivateNotes["api"],
  key: string,
  isWanted: (fate: PageFate) => boolean,
  name?: string,
): Promise<Id[]> {
  const known = readKnown(key);
  const { teamId, fates, waiting, undone = [] } = known;
  const from = earlierName(known);
  const spaceId = name ?? from;
  const moved = spaceId === from ? undefined : { from, pages: Object.keys(fates) };
  const told = waiting.flatMap((id) => {
    const fate = fates[id];
    return fate && isWanted(fate) ? [[id, fate] as const] : [];
  });
  const body = { teamId, spaceId, pages: Object.fromEntries(told), undone, moved };
  const { pages } = (await api.request("PUT", "/api/published-pages", body, { quiet: true })) as {
    pages: Id[];
  };
  const now = readKnown(key);
  const isTold = (id: Id) => told.some(([one, fate]) => one === id && now.fates[id] === fate);
  const left = {
    waiting: now.waiting.filter((id) => !isTold(id)),
    undone: now.undone?.filter((id) => !isTold(id)),
  };
  keepLocalEntry(key, JSON.stringify({ ...now, spaceId, ...left } satisfies KnownFates));
  return pages;
}

/** Follows the published pages of the notes on screen. */
class FollowedNotes {
  readonly #notes: PrivateNotes;
  readonly #key: string;
  /** The notes at the last look. */
  #before: Workspace;
  /** When pages were made that were deleted for good since. */
  readonly #deleted = new Map<Id, Time | undefined>();

  /** `first` are the notes as they were when they came on screen. */
  constructor(notes: PrivateNotes, first: Workspace) {
    this.#notes = notes;
    this.#key = prefixOf(notes.userId) + notes.owner;
    this.#before = first;
    const { fates, waiting } = readKnown(this.#key);
    const left = Object.entries(fates)
      .map(([id, known]): [Id, PageFate] => [id, fateIn(first, id) ?? known])
      .filter(([id, fate]) => fate !== "gone" || waiting.includes(id));
    // Other devices with the same notes may have told what was no longer so. Nobody else opens what is here alone.
    const isToldAgain = (id: Id, fate: PageFate) =>
      fate !== "open" || fates[id] !== "open" || notes.teamId !== undefined;
    this.#keep(
      Object.fromEntries(left),
      left.flatMap(([id, fate]) => (isToldAgain(id, fate) ? [id] : [])),
    );
  }

  #keep(fates: KnownFates["fates"], changed: readonly Id[], undone: readonly Id[] = []): void {
    const known = readKnown(this.#key);
    const next: KnownFates = {
      // Until the server is told another name, it has the links under the earlier one.
      spaceId: Object.keys(known.fates).length > 0 ? earlierName(known) : notesName(this.#notes),
      teamId: this.#notes.teamId,
      fates,
      waiting: [...new Set([...known.waiting, ...changed])],
      undone: [...new Set([...(known.undone ?? []), ...undone])].filter((id) => fates[id] !== "gone"),
    };
    keepLocalEntry(this.#key, JSON.stringify(next));
  }

  /** Notes what became of published pages since the last look, and tells it. */
  look(workspace: Workspace): void {
    if (workspace === this.#before) return;
    const { fates } = readKnown(this.#key);
    const changed: Id[] = [];
    const undone: Id[] = [];
    for (const [id, known] of Object.entries(fates)) {
      const before = fateIn(this.#before, id);
      const fate = fateIn(workspace, id) ?? (before ? "gone" : known);
      if (before && fate === "gone") this.#deleted.set(id, createdAt(this.#before, id));
      // Another tab may know already what comes to this one in a moment.
      if (fate === known || fate === before) continue;
      // A new daily note has the id of the one that was deleted on the same day.
      if (known === "gone" && this.#deleted.get(id) === createdAt(workspace, id)) undone.push(id);
      fates[id] = fate;
      changed.push(id);
    }
    if (changed.length > 0) this.#keep(fates, changed, undone);
    const mayCloseMore = this.#notes.teamId !== undefined && this.#closesPages(workspace);
    this.#before = workspace;
    if (changed.length > 0 || mayCloseMore) void this.tell();
  }

  /** Whether somebody may read less than at the last look: another device may have published it since. */
  #closesPages(workspace: Workspace): boolean {
    const before = this.#before;
    return changedPages(before, workspace).some((id) => isOpenIn(before, id) && !isOpenIn(workspace, id));
  }

  /** Follows further pages, as far as they are in these notes; false when none of them is. */
  add(published: readonly Id[]): boolean {
    const { fates } = readKnown(this.#key);
    const found = published.flatMap((id) => {
      const fate = fateIn(this.#before, id);
      return fate ? [[id, fate] as const] : [];
    });
    if (found.length > 0)
      this.#keep(
        { ...fates, ...Object.fromEntries(found) },
        found.map(([id]) => id),
      );
    return found.length > 0;
  }

  /** Tells what waits, and takes in what other devices published of the same notes. */
  async tell(): Promise<void> {
    const { api, isBehind } = this.#notes;
    const name = notesName(this.#notes);
    // Others may have locked meanwhile what was opened here.
    const isSure = (fate: PageFate) => fate !== "open" || !isBehind();
    try {
      const published = await tellWaiting(api, this.#key, isSure, name);
      const { fates } = readKnown(this.#key);
      const news = published.filter((id) => !Object.hasOwn(fates, id));
      if (this.add(news)) await tellWaiting(api, this.#key, isSure, name);
    } catch {
      // It waits for the next connection.
    }
  }
}

let followed: FollowedNotes | null = null;

/** Follows the notes on screen until the answer is called. `first` are they as they came there. */
export function followPrivateNotes(
  store: Pick<WorkspaceStore, "settled" | "subscribe">,
  notes: PrivateNotes,
  first: Workspace,
): Unsubscribe {
  const following = new FollowedNotes(notes, first);
  followed = following;
  const tell = () => void following.tell();
  let wasBehind = notes.isBehind();
  const look = () => {
    if (store.settled) following.look(store.settled);
    const isBehind = notes.isBehind();
    if (wasBehind && !isBehind) tell();
    wasBehind = isBehind;
  };
  look();
  tell();
  const stop = store.subscribe(look);
  window.addEventListener("online", tell);
  return () => {
    stop();
    window.removeEventListener("online", tell);
    if (followed === following) followed = null;
  };
}

/** To be called once pages of the notes on screen were published. */
export function notePublished(pageIds: readonly Id[]): void {
  followed?.add(pageIds);
  void followed?.tell();
}

/** To be called when a person deletes private notes from this device, with every page in them. */
export async function tellNotesGone(api: PrivateNotes["api"], userId: Id, owner: string): Promise<void> {
  const key = prefixOf(userId) + owner;
  const known = readKnown(key);
  const waiting = Object.keys(known.fates);
  const fates = Object.fromEntries(waiting.map((id) => [id, "gone"] as const));
  keepLocalEntry(key, JSON.stringify({ ...known, fates, waiting } satisfies KnownFates));
  await tellWaitingFates(api, userId);
}

/**
 * Tells what waits of all private notes, on screen or not; what fails, with the next try. That a page is open again
 * only its notes can say.
 */
export async function tellWaitingFates(api: PrivateNotes["api"], userId: Id): Promise<void> {
  for (const key of listLocalEntries(prefixOf(userId))) {
    const { fates, waiting } = readKnown(key);
    const isClosed = (fate: PageFate) => fate !== "open";
    if (waiting.some((id) => isClosed(fates[id] ?? "open")))
      await tellWaiting(api, key, isClosed).catch(() => {});
  }
}
