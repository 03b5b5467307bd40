import { isDataImageUrl } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { Workspace } from "../../model/records.ts";
import type { TeamFileStore } from "../../store/files/teamFileStore.ts";

/**
 * Moves the pictures that stand inside a workspace into a file store, one after the other. One that
 * fails stays where it is: it is sent later, as people work.
 */
export async function uploadInlinePictures(
  workspace: Workspace,
  files: Pick<TeamFileStore, "uploadDataUrl">,
  onProgress: (index: number, total: number) => void,
): Promise<{ workspace: Workspace; failed: number }> {
  const pictures = collectWorkspaceMedia(workspace, isDataImageUrl);
  const stored = new Map<string, string>();
  for (const [index, picture] of pictures.entries()) {
    onProgress(index + 1, pictures.length);
    const reference = await files.uploadDataUrl(picture).catch(() => null);
    if (reference) stored.set(picture, reference);
  }
  return {
    workspace: mapWorkspaceMedia(workspace, (value) => stored.get(value)),
    failed: pictures.length - stored.size,
  };
}
