import { apiPath } from "../../api/apiClient.ts";
import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { Hash, Id } from "../../api/contract/records.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { mapJsonStrings } from "../../model/media/jsonStrings.ts";
import { fileRef } from "../../model/media/mediaRefs.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { filesInUse } from "./storageCleanup.ts";

interface Place {
  api: Pick<ServerClient, "post">;
  teamId: Id;
}

async function findLost({ api, teamId }: Place, hashes: readonly Hash[]): Promise<Hash[]> {
  if (hashes.length === 0) return [];
  return ((await api.post(apiPath`/api/teams/${teamId}/files/lost`, { hashes })) as { lost: Hash[] }).lost;
}

/** Stores a file once more, as far as this device still has it; a sealed one gets another reference. */
async function sendAgain(files: TeamFileStore, ref: MediaRef): Promise<MediaRef | null> {
  try {
    const blob = await files.blob(ref);
    return await (blob.type.startsWith("image/") ? files.uploadPicture(blob) : files.uploadAttachment(blob));
  } catch (error) {
    if (isOfflineError(error)) throw error;
    return null;
  }
}

const withRefs = (workspace: Workspace, moved: ReadonlyMap<MediaRef, MediaRef>): Workspace => {
  const change = (text: string) =>
    text.includes("norvi-file:")
      ? text.replace(/norvi-file:[0-9a-f]{64}/g, (ref) => moved.get(ref) ?? ref)
      : text;
  const { pages, trash } = workspace;
  return { ...workspace, ...mapJsonStrings({ pages, trash }, change) };
};

/** False when the workspace is not open now. */
async function sendAll(place: Place): Promise<boolean> {
  const open = openWorkspaceHandle();
  const files = open?.files();
  if (open?.teamId !== place.teamId || !files) return false;
  const moved = new Map<MediaRef, MediaRef>();
  try {
    let lost = await findLost(place, await filesInUse(open.workspace));
    while (lost.length > 0) {
      // Everybody who is in the workspace does this now: each begins elsewhere, and leaves out what others sent.
      const [hash] = lost.splice(Math.floor(Math.random() * lost.length), 1);
      const ref = fileRef(hash as Hash);
      const sent = await sendAgain(files, ref);
      if (sent && sent !== ref) moved.set(ref, sent);
      if (sent) lost = await findLost(place, lost);
    }
    return true;
  } finally {
    if (moved.size > 0) open.apply((workspace) => withRefs(workspace, moved));
  }
}

const underWay = new Set<Id>();

/** A server that was just restored has much to do. */
const usualPauses = [2000, 15_000, 60_000, 600_000];

/**
 * Pictures and files came to the server after its backup was made: it gets them again from whoever still has them.
 * False when it did not come to its end.
 */
export async function sendLostFiles(place: Place, pauses: readonly number[] = usualPauses): Promise<boolean> {
  if (underWay.has(place.teamId)) return false;
  underWay.add(place.teamId);
  return tryAgain(place, pauses).finally(() => underWay.delete(place.teamId));
}

async function tryAgain(place: Place, pauses: readonly number[]): Promise<boolean> {
  for (const pause of pauses) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    try {
      if (!(await sendAll(place))) continue;
    } catch (error) {
      // Whoever may only look sends nothing.
      if (!(error instanceof ApiError) || isOfflineError(error)) continue;
    }
    return true;
  }
  return false;
}
