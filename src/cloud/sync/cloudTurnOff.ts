import type { ApiClient } from "../../api/apiClient.ts";
import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { TeamRecord } from "../../api/contract/records.ts";
import { type FileAttachment, listAttachments, mapAttachments } from "../../model/fileCells.ts";
import { fileRefHash, isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { allPagesWithTrash } from "../../store/device/workspaceForms.ts";
import { deviceId } from "../../store/files/fileAttachments.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";

type LocalFiles = Partial<Pick<DesktopBridge, "readFile" | "cacheFile">>;
type CloudFiles = Pick<TeamFileStore, "blob" | "downloadAttachment">;

/** An attachment as the device alone can open it. */
async function bringToDevice(
  { fileId, ref, name, size }: FileAttachment,
  files: CloudFiles,
  local: LocalFiles,
): Promise<FileAttachment> {
  const known = deviceId({ fileId });
  const isHere = known !== "" && (await local.readFile?.(known).catch(() => undefined)) !== undefined;
  if (isHere || !ref) return { fileId, name, size };
  const bytes = await (await files.downloadAttachment(ref)).arrayBuffer();
  const kept = await local.cacheFile?.(fileRefHash(ref), name, bytes);
  if (!kept?.fileId) throw new Error(kept?.error);
  return { fileId: kept.fileId, name, size };
}

/** What came from the cloud to this device, to stand where the references to it stood. */
export class FetchedMedia {
  readonly #pictures = new Map<MediaRef, string>();
  readonly #attachments = new Map<string, FileAttachment>();

  /** Fetches what only the cloud holds and is not here yet; answers whether there was anything. */
  async fetch(workspace: Workspace, files: CloudFiles, local: LocalFiles): Promise<boolean> {
    const pictures = collectWorkspaceMedia(workspace, isFileRef).filter((ref) => !this.#pictures.has(ref));
    const attachments = listAttachments(allPagesWithTrash(workspace)).filter(
      (attachment) => attachment.ref && !this.#attachments.has(JSON.stringify(attachment)),
    );
    try {
      for (const ref of pictures) this.#pictures.set(ref, await readAsDataUrl(await files.blob(ref)));
      for (const attachment of attachments) {
        const key = JSON.stringify(attachment);
        if (!this.#attachments.has(key))
          this.#attachments.set(key, await bringToDevice(attachment, files, local));
      }
    } catch {
      throw new ApiError(
        0,
        "Some pictures or files could not be fetched from the cloud, so cloud sync was not turned off. Try again when online.",
        "media_missing",
      );
    }
    return pictures.length + attachments.length > 0;
  }

  /** The workspace as the device alone can show it. */
  putInto = (workspace: Workspace): Workspace => {
    const next = mapWorkspaceMedia(workspace, (ref) => this.#pictures.get(ref));
    if (this.#attachments.size === 0) return next;
    const change = (attachment: FileAttachment) =>
      this.#attachments.get(JSON.stringify(attachment)) ?? attachment;
    return {
      ...next,
      pages: mapAttachments(next.pages, change),
      ...(next.trash && { trash: mapAttachments(next.trash, change) }),
    };
  };
}

const isGone = (error: unknown) => error instanceof ApiError && error.status === 404;

/** Milliseconds before each question whether a copy is gone whose deletion got no answer. */
const questionPauses = [0, 2000, 5000, 15_000];

/** Deletes the copy. When the answer is lost, it may be gone all the same: then only asking helps. */
async function deleteCopy(
  { id, name }: TeamRecord,
  api: Pick<ApiClient, "deleteTeam" | "team">,
  pauses: readonly number[],
): Promise<void> {
  const failure = await api.deleteTeam(id, name).then(
    () => null,
    (error: unknown) => error,
  );
  if (!failure || isGone(failure)) return;
  if (!isOfflineError(failure)) throw failure;
  for (const pause of pauses) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    const answer = await api.team(id).catch((error: unknown) => error);
    if (isGone(answer)) return;
    if (!isOfflineError(answer)) break;
  }
  throw failure;
}

/**
 * Deletes the cloud copy of the open workspace, once everything that only the cloud held is on this device.
 * `onGone` is told when there is no copy any more.
 */
export async function turnOffCloudSync(
  team: TeamRecord,
  api: Pick<ApiClient, "deleteTeam" | "team">,
  local: LocalFiles,
  onGone: () => void,
  pauses = questionPauses,
): Promise<void> {
  const open = openWorkspaceHandle();
  if (open?.teamId !== team.id || !open.synced()) {
    throw new ApiError(
      0,
      "Open your personal workspace and wait until it has synced, then try again.",
      "not_synced",
    );
  }
  const files = open.files();
  const media = new FetchedMedia();
  // Again until nothing is new: the person goes on attaching files meanwhile.
  while (files && (await media.fetch(open.workspace(), files, local)));
  await deleteCopy(team, api, pauses);
  // Before the workspace learns that its copy is gone, so that no reference leads nowhere.
  open.apply(media.putInto);
  onGone();
  await open.saveNow();
}
