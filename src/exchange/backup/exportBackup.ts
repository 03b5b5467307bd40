/*
 * Hands a workspace with its stored pictures filled in to the desktop bridge, or without one
 * downloads the JSON that backupText puts together. Both ways ask findPicture, which loads a few
 * pictures ahead and keeps every result in one map, so that a failed picture is remembered as
 * null. The map is read only after the writing, to tell how many pictures are missing besides the
 * attached files.
 */
import { listAttachments } from "../../model/fileCells.ts";
import { isFileRef } from "../../model/media/mediaRefs.ts";
import { collectWorkspaceMedia, mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { downloadBlob } from "../../store/files/downloadBlob.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";
import type { ShowToast } from "../../ui/Notice.tsx";
import { backupText } from "./backupText.ts";

interface BackupPlaces {
  files: Pick<TeamFileStore, "peek" | "blob" | "downloadAttachment"> | null;
  bridge: Partial<DesktopBridge> | undefined;
  showToast: ShowToast;
}

const picturesAtOnce = 4;

/** Attached files stay where they are: the backup only names them. */
function countFiles({ pages, trash }: Workspace): number {
  // A file that stands in several cells counts once, and entries with neither a ref nor an id do
  // not count.
  const files = listAttachments([pages, trash]).map(({ ref, fileId }) => ref || fileId);
  return new Set(files.filter(Boolean)).size;
}

/** Says that there is a backup, and how much is not in it. */
function exportedText(pictures: number, files: number): string {
  // This case must come first: below it at most one of the counts is above zero. Here the sum is
  // at least 2, so the plural fits; 2 pictures and 1 file give 3.
  if (pictures > 0 && files > 0)
    return `Backup exported, but ${pictures + files} pictures and attached files are not in it`;
  if (files === 1) return "Backup exported, but 1 attached file is not in it";
  if (files > 1) return `Backup exported, but ${files} attached files are not in it`;
  if (pictures === 1) return "Backup exported, but 1 picture could not be included";
  if (pictures > 1) return `Backup exported, but ${pictures} pictures could not be included`;
  return "Backup exported";
}

/** Writes all pages of a workspace to a file that the person keeps. Answers whether there is one. */
export async function exportBackup(workspace: Workspace, places: BackupPlaces): Promise<boolean> {
  const { files, bridge, showToast } = places;
  const refs = files ? collectWorkspaceMedia(workspace, isFileRef) : [];
  if (refs.length > 0)
    showToast(refs.length === 1 ? "Preparing 1 picture…" : `Preparing ${refs.length} pictures…`);
  const fetchPicture = async (ref: MediaRef) => {
    if (!files) throw new Error("There is no file store");
    // Kept in memory like those on screen, hundreds of pictures would push these out.
    const picture = await (files.peek(ref) ? files.blob(ref) : files.downloadAttachment(ref));
    // The data URL goes back into a Blob because backupText puts Blobs between its texts as they
    // are; the bridge path reads it with text().
    return new Blob([await readAsDataUrl(picture)]);
  };
  const fetched = new Map<MediaRef, Promise<Blob | null>>();
  const findPicture = async (ref: MediaRef) => {
    // With ten pictures, asking for the one at index 2 has those at 2 to 5 under way. A picture
    // asked for again finds its first fetch in the map.
    const at = refs.indexOf(ref);
    // The next ones are on their way while this one is being written.
    for (const next of refs.slice(at, at + picturesAtOnce))
      if (!fetched.has(next))
        fetched.set(
          next,
          fetchPicture(next).catch(() => null),
        );
    return (await fetched.get(ref)) ?? null;
  };

  try {
    if (bridge?.exportWorkspace) {
      const pictures = new Map<MediaRef, string | undefined>();
      for (const ref of refs) pictures.set(ref, await (await findPicture(ref))?.text());
      const whole = mapWorkspaceMedia(workspace, (ref) => pictures.get(ref));
      // Canceling is no failure, so it ends without a message.
      if ((await bridge.exportWorkspace(whole)).canceled) return false;
    } else {
      const day = new Date().toISOString().slice(0, 10);
      await downloadBlob(await backupText(workspace, findPicture), `Ruvel-backup-${day}.json`);
    }
  } catch (error) {
    console.error("Could not export the backup", error);
    showToast("Could not export the backup", "error");
    return false;
  }
  // Failed fetches were turned into null above, so this wait cannot reject. Missing pictures
  // change the message, but the answer stays true.
  const missing = (await Promise.all(fetched.values())).filter((picture) => picture === null).length;
  const attached = countFiles(workspace);
  showToast(exportedText(missing, attached), missing + attached > 0 ? "error" : "success");
  return true;
}
