import { apiPath } from "../../api/apiClient.ts";
import { ApiError } from "../../api/apiError.ts";
import type { Hash, Ms, StorageUse, TeamRecord } from "../../api/contract/records.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { mapJsonStrings } from "../../model/media/jsonStrings.ts";
import type { Workspace } from "../../model/records.ts";
import { idleMoment } from "../../store/device/idleMoment.ts";
import { keepLocalEntry, readLocalEntry } from "../../store/device/localEntries.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";

const dayMs = 24 * 60 * 60 * 1000;

/** Records never change in place, so each is read once. */
const knownHashes = new WeakMap<object, readonly Hash[]>();

/** The files that a record refers to anywhere. */
function hashesIn(record: object): readonly Hash[] {
  const known = knownHashes.get(record);
  if (known) return known;
  const found = new Set<Hash>();
  // Text by text: all pictures of a workspace in one text are more than a phone can hold.
  mapJsonStrings(record, (text) => {
    if (text.includes("norvi-file:"))
      for (const [, hash] of text.matchAll(/norvi-file:([0-9a-f]{64})/g)) found.add(hash as Hash);
    return text;
  });
  const hashes = [...found];
  knownHashes.set(record, hashes);
  return hashes;
}

const recordsOf = ({ pages, trash, ...rest }: Workspace): object[] => [
  ...Object.values(pages),
  ...trash,
  rest,
];

/** Records that are read between two pauses. */
const stretch = 500;

/** The files that a workspace refers to at the end of this. Only what changed since a first look is read in one go. */
export async function filesInUse(workspace: () => Workspace): Promise<Hash[]> {
  for (const [at, record] of recordsOf(workspace()).entries()) {
    if (at % stretch === stretch - 1) await idleMoment();
    hashesIn(record);
  }
  return [...new Set(recordsOf(workspace()).flatMap(hashesIn))];
}

/**
 * Lets the server put aside files that no page uses any more. It cannot read an encrypted workspace, so
 * there the device must have everything at hand to say what is in use.
 */
export async function cleanUpStorage(
  api: Pick<ServerClient, "post">,
  team: TeamRecord,
): Promise<StorageUse & { marked: number }> {
  const path = apiPath`/api/teams/${team.id}/storage/cleanup`;
  if (!team.encrypted) return (await api.post(path)) as StorageUse & { marked: number };
  const open = openWorkspaceHandle();
  const inUse = open?.teamId === team.id ? await filesInUse(open.workspace) : [];
  // Whatever cannot be opened here counts as not synced, and so does what was closed meanwhile.
  if (open?.teamId !== team.id || open !== openWorkspaceHandle() || !open.synced()) {
    throw new ApiError(0, "Open this workspace and wait until it has synced, then try again.", "not_synced");
  }
  return (await api.post(path, { inUse })) as StorageUse & { marked: number };
}

/** The clean-up that an encrypted workspace needs from its devices, once a day. */
export async function cleanUpStorageDaily(
  api: Pick<ServerClient, "post">,
  team: TeamRecord,
  now: Ms = Date.now(),
): Promise<void> {
  if (!team.encrypted || (team.role !== "owner" && team.role !== "admin")) return;
  const markKey = `norvi-storage-cleanup:${team.id}`;
  if (now - Number(readLocalEntry(markKey) ?? 0) < dayMs) return;
  keepLocalEntry(markKey, String(now));
  // Tomorrow is soon enough for another try.
  await cleanUpStorage(api, team).catch(() => {});
}
