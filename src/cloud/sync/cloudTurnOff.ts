import { ApiError } from "../../api/apiError.ts";
import { type FileAttachment, listAttachments, mapAttachments } from "../../model/fileCells.ts";
import { fileRefHash, isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { allPagesWithTrash } from "../../store/device/workspaceForms.ts";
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
  const isHere = fileId !== "" && (await local.readFile?.(fileId).catch(() => undefined)) !== undefined;
  if (isHere || !ref) return { fileId, name, size };
  const bytes = await (await files.downloadAttachment(ref)).arrayBuffer();
  const kept = await local.cacheFile?.(fileRefHash(ref), name, bytes);
  if (!kept?.fileId) throw new Error(kept?.error);
  return { fileId: kept.fileId, name, size };
}

/**
 * Fetches every picture and file that only the cloud holds. The answer lets a workspace use what was
 * fetched; it fails unless everything is here, since the cloud copy is deleted next.
 */
export async function fetchCloudMediaToDevice(
  workspace: Workspace,
  files: CloudFiles,
  local: LocalFiles,
): Promise<(workspace: Workspace) => Workspace> {
  const pictures = new Map<MediaRef, string>();
  const attachments = new Map<string, FileAttachment>();
  try {
    for (const ref of new Set(collectWorkspaceMedia(workspace, isFileRef))) {
      pictures.set(ref, await readAsDataUrl(await files.blob(ref)));
    }
    for (const attachment of listAttachments(allPagesWithTrash(workspace))) {
      const key = JSON.stringify(attachment);
      if (!attachment.ref || attachments.has(key)) continue;
      attachments.set(key, await bringToDevice(attachment, files, local));
    }
  } catch {
    throw new ApiError(
      0,
      "Some pictures or files could not be fetched from the cloud, so cloud sync was not turned off. Try again when online.",
      "media_missing",
    );
  }
  return (current) => {
    const next = mapWorkspaceMedia(current, (ref) => pictures.get(ref));
    if (attachments.size === 0) return next;
    const change = (attachment: FileAttachment) => attachments.get(JSON.stringify(attachment)) ?? attachment;
    return {
      ...next,
      pages: mapAttachments(next.pages, change),
      ...(next.trash && { trash: mapAttachments(next.trash, change) }),
    };
  };
}

/** Makes the device independent of the cloud copy. The answer finishes that once the copy is gone. */
export async function prepareCloudSyncTurnOff(teamId: string, local: LocalFiles): Promise<() => void> {
  const open = openWorkspaceHandle();
  if (open?.teamId !== teamId || !open.synced()) {
    throw new ApiError(
      0,
      "Open your personal workspace and wait until it has synced, then try again.",
      "not_synced",
    );
  }
  const files = open.files();
  if (!files) return () => {};
  const rewrite = await fetchCloudMediaToDevice(open.workspace(), files, local);
  return () => open.apply(rewrite);
}
