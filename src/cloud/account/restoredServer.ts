import type { ApiClient } from "../../api/apiClient.ts";
import type { Id, Ms, ServerConfig, TeamRecord, UserRecord } from "../../api/contract/records.ts";
import { localize } from "../../i18n/localize.ts";
import { isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { SyncDraft } from "../../model/merge/mergeWorkspaces.ts";
import type { Workspace } from "../../model/records.ts";
import { localSpaceOwner } from "../../platform/openedWorkspace.ts";
import { openStoredWorkspace, readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";
import { buildTeamWorkspace, isStarterWorkspace } from "../../store/device/workspaceForms.ts";
import { readAsDataUrl } from "../../store/files/teamFileStore.ts";
import { merging } from "../../store/merging.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { cloudSync, personDialogs } from "../sync/cloudSync.ts";
import { withKnownSeal } from "../sync/sealMarks.ts";
import { unsentWords } from "../sync/unsentWords.ts";
import { recallNotesKey } from "../vault/notesKeyCache.ts";
import {
  knownRestoreKey,
  latestRestore,
  newSpaceId,
  notesOwner,
  ownerEntry,
  ownersKey,
  readSpaces,
  readStored,
  writeSpaces,
  writeStored,
} from "./accountStorage.ts";
import { type HeldNotes, notesInMemory } from "./heldTeams.ts";

/* Notes for which the server has no place any more, since it was restored, become private workspaces here. */

type PersonDialogs = Awaited<ReturnType<typeof personDialogs.fetch>>;
const tell = (show: (dialogs: PersonDialogs) => void): void => void personDialogs.fetch().then(show);

/** Several tabs may hold the same notes: one after the other looks what is there already. */
const inTurn = <Result>(run: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? (navigator.locks.request("norvi-keep-on-device", run) as Promise<Result>) : run();

/** What was written in a workspace that is not open, and never sent. */
async function unsentDrafts(team: TeamRecord, userId: Id): Promise<SyncDraft[]> {
  const file = cloudSync.openDrafts(team.id, team.encrypted ? await recallNotesKey(userId) : null, userId);
  return file.read().finally(file.close);
}

async function unsentPages(team: TeamRecord, userId: Id): Promise<HeldNotes | null> {
  const unsent = await unsentDrafts(team, userId);
  const drafts = unsent.flatMap((draft) => ("page" in draft ? { ...draft, base: null } : []));
  if (drafts.length === 0) return null;
  const { applyDrafts } = await merging.fetch();
  const workspace = buildTeamWorkspace(team, applyDrafts({ pages: {}, rootPageIds: [], trash: [] }, drafts));
  return { workspace: () => workspace };
}

/** What was offered last of a workspace: several answers of the server may say that somebody is out. */
const offered = new Map<Id, string>();

/** Whoever was removed cannot reach their last words any more, and nobody else ever saw them. */
async function offerUnsentWords(record: TeamRecord, userId: Id): Promise<void> {
  const team = withKnownSeal(record);
  const open = openWorkspaceHandle();
  const words = unsentWords(open?.teamId === team.id ? open.unsent() : await unsentDrafts(team, userId));
  if (!words || offered.get(team.id) === words) return;
  offered.set(team.id, words);
  await (await personDialogs.fetch()).offerWords(team.name, words);
}

/** Pictures go into the notes, as far as they can still be had. */
async function loadPictures({ workspace, files }: HeldNotes): Promise<Map<string, string>> {
  const pictures = new Map<string, string>();
  const load = async (ref: string) => {
    const blob = await files?.blob(ref).catch(() => null);
    if (blob) pictures.set(ref, await readAsDataUrl(blob));
  };
  await Promise.all(collectWorkspaceMedia(workspace(), isFileRef).map(load));
  return pictures;
}

function nameSpace(userId: Id, id: string, name: string): void {
  const others = readSpaces(userId).filter((space) => space.id !== id);
  if (!writeSpaces(userId, [...others, { id, name }])) throw new Error("This device has no room left");
}

/**
 * Makes a private workspace of what this device holds of one on the server; answers its id, or null when there is
 * nothing or the person wants none of it. Nobody can write between the end and whoever awaits it.
 */
const keepTeamOnDevice = (
  record: TeamRecord,
  userId: Id,
  { left }: Pick<LosingAccount, "left">,
): Promise<string | null> =>
  inTurn(async () => {
    const team = withKnownSeal(record);
    const held = (left ? left.get(team.id) : notesInMemory(team.id)) ?? (await unsentPages(team, userId));
    const mustAsk = team.encrypted && !left;
    if (!held || (mustAsk && !(await (await personDialogs.fetch()).askToKeep(team.name)))) return null;
    const pictures = await loadPictures(held);
    const present = () => mapWorkspaceMedia(held.workspace(), (ref) => pictures.get(ref));

    const usualId = `space_${team.id.replace(/^team_/, "")}`;
    const { pages, rootPageIds } = present();
    const isThere = readSpaces(userId).some(({ id }) => id === usualId);
    const twin = isThere && ((await readStoredValue(localSpaceOwner(userId, usualId))) as Workspace | null);
    const isSame = twin && deepEqual([twin.pages, twin.rootPageIds], [pages, rootPageIds]);
    if (isSame) return usualId;

    const id = isThere ? newSpaceId() : usualId;
    for (let stored: Workspace | null = null; stored !== held.workspace(); ) {
      stored = held.workspace();
      await writeStoredValue(localSpaceOwner(userId, id), { ...present(), name: team.name });
    }
    nameSpace(userId, id, team.name);
    return id;
  });

/**
 * Whether the server lost a workspace, or this person's place in it, when it was brought back from a backup. Whoever
 * was in before that, and is not any more, was removed.
 */
const isLost = (
  { createdAt, joinedAt = createdAt }: TeamRecord,
  { restores = [] }: Pick<ServerConfig, "restores">,
): boolean => restores.some(({ backupAt, restoredAt }) => joinedAt > backupAt && joinedAt <= restoredAt);

interface LosingAccount {
  api: Pick<ApiClient, "config">;
  /** Workspaces that were lost before, with what took their place. */
  replaced: Map<Id, string | null>;
  open(userId: Id, teamId: Id, spaceId: string): void;
  /** Then all is told at once. */
  isSigningOut?: boolean;
  /** What the tab held when the person left it already: whoever is in front of it now is asked and told nothing. */
  left?: ReadonlyMap<Id, HeldNotes>;
}

/**
 * Keeps those workspaces on this device that the server lost; answers their names. Of the others it offers what was
 * not sent.
 */
export async function keepLostTeams(
  teams: readonly TeamRecord[],
  userId: Id,
  { api, replaced, open, isSigningOut, left }: LosingAccount,
): Promise<string[]> {
  const config = await api.config();
  const names: string[] = [];
  const isStaying = !isSigningOut && !left;
  for (const team of teams) {
    if (replaced.has(team.id)) continue;
    // Private notes are on this device in any case.
    const isCopy = team.kind === "personal" && team.role === "owner";
    if (!isLost(team, config)) {
      if (!isCopy && isStaying) await offerUnsentWords(team, userId);
      continue;
    }
    const spaceId = isCopy ? null : await keepTeamOnDevice(team, userId, { left });
    replaced.set(team.id, spaceId);
    if (isCopy && !left) tell((dialogs) => dialogs.tellCopyLost());
    if (!spaceId) continue;
    open(userId, team.id, spaceId);
    names.push(team.name);
  }
  if (names.length > 0 && isStaying) tell((dialogs) => dialogs.tellKept(names));
  return names;
}

/** An account has one address: the one before it may be somebody else's by now. */
function rememberNotesOwner(user: UserRecord): void {
  const others = Object.entries(readStored<Record<string, string>>(ownersKey) ?? {}).filter(
    ([, id]) => id !== user.id,
  );
  writeStored(ownersKey, { ...Object.fromEntries(others), [ownerEntry(user)]: user.id });
}

/**
 * Gives somebody the notes that this device keeps for their earlier account, which the server lost. The earlier
 * ones stay where they are.
 */
export const bringNotesOver = (user: UserRecord): Promise<void> =>
  inTurn(async () => {
    const [earlierId, userId] = [notesOwner(user), user.id];
    if (earlierId === userId) return;
    if (!earlierId) return rememberNotesOwner(user);
    const spaces = readSpaces(earlierId).map(({ id, name }) => ({
      owner: localSpaceOwner(earlierId, id),
      name,
    }));
    const names: string[] = [];
    for (const { owner, name } of [{ owner: earlierId, name: "" }, ...spaces]) {
      const place = openStoredWorkspace(
        owner,
        (incoming) => incoming,
        () => {},
      );
      const workspace = await place.load().finally(() => place.close());
      if (!workspace || isStarterWorkspace(owner)) continue;
      const id = newSpaceId();
      const title = name || localize("Earlier notes");
      await writeStoredValue(localSpaceOwner(userId, id), { ...workspace, name: title });
      nameSpace(userId, id, title);
      names.push(title);
    }
    rememberNotesOwner(user);
    if (names.length > 0) tell((dialogs) => dialogs.tellBroughtOver(names));
  });

/** Whoever signed up after the backup would try in vain to sign in again. */
export function explainRestore(config: ServerConfig, kept: readonly string[]): void {
  const isNews = latestRestore(config) > (readStored<Ms>(knownRestoreKey) ?? 0);
  if (isNews) tell((dialogs) => dialogs.tellSignedOut(kept));
}
