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

/** Writes everything in a workspace to a file that the person keeps. Answers whether there is one. */
export async function exportBackup(workspace: Workspace, places: BackupPlaces): Promise<boolean> {
  const { files, bridge, showToast } = places;
  const refs = files ? collectWorkspaceMedia(workspace, isFileRef) : [];
  if (refs.length > 0)
    showToast(refs.length === 1 ? "Preparing 1 picture…" : `Preparing ${refs.length} pictures…`);
  const fetchPicture = async (ref: MediaRef) => {
    if (!files) throw new Error("There is no file store");
    // Kept in memory like those on screen, hundreds of pictures would push these out.
    const picture = await (files.peek(ref) ? files.blob(ref) : files.downloadAttachment(ref));
    return new Blob([await readAsDataUrl(picture)]);
  };
  const fetched = new Map<MediaRef, Promise<Blob | null>>();
  const findPicture = async (ref: MediaRef) => {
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
  const missing = (await Promise.all(fetched.values())).filter((picture) => picture === null).length;
  if (missing === 0) showToast("Backup exported");
  else if (missing === 1) showToast("Backup exported, but 1 picture could not be included", "error");
  else showToast(`Backup exported, but ${missing} pictures could not be included`, "error");
  return true;
}
