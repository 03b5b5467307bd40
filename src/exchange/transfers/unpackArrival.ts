import { ApiError } from "../../api/apiError.ts";
import { type FileAttachment, listAttachments, mapAttachments } from "../../model/fileCells.ts";
import { dataUrlToBlob } from "../../model/media/dataUrls.ts";
import { fileRefHash, isDataImageUrl } from "../../model/media/mediaRefs.ts";
import { collectPageMedia, mapPageMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Page } from "../../model/records.ts";
import { type FilePlaces, readAttachment } from "../../store/files/fileAttachments.ts";
import { readAsDataUrl } from "../../store/files/teamFileStore.ts";
import { type Arrival, readPackedFile, readPackedPages } from "./arrivals.ts";

/** Pages whose pictures and files all have their place in the workspace that takes them in. */
export interface UnpackedPages {
  pages: Page[];
  /** Files that this device never had: the pages name them still. */
  missing: number;
}

const noPlace =
  "Attached files need cloud sync or the desktop app here, so the page waits outside this workspace.";

/** A picture that the server never takes stays inside its page; everything else may go well later. */
const isRefused = (error: unknown) =>
  error instanceof ApiError && [400, 413, 415].includes(error.status) && error.code !== "storage_full";

export async function keepPicture({ cloud }: Pick<FilePlaces, "cloud">, picture: Blob): Promise<MediaRef> {
  if (!cloud) return readAsDataUrl(picture);
  try {
    return await cloud.upload(picture);
  } catch (error) {
    if (isRefused(error)) return readAsDataUrl(picture);
    throw error;
  }
}

/** The attachment with its file in this workspace. */
export async function keepFile(
  { cloud, bridge }: FilePlaces,
  attachment: FileAttachment,
  file: Blob,
): Promise<FileAttachment> {
  const { ref, name, size } = attachment;
  if (cloud) return { ...attachment, ref: await cloud.uploadAttachment(file) };
  if (!bridge?.cacheFile || !ref) throw new Error(noPlace);
  const kept = await bridge.cacheFile(fileRefHash(ref), name, await file.arrayBuffer());
  if (!kept.ok || !kept.fileId)
    throw new Error(kept.error || "Ruvel could not save that file on this device.");
  return { fileId: kept.fileId, name, size };
}

/**
 * Gives every picture and file of arriving pages a place in the open workspace. It fails as a whole: pages that
 * lack something are never added.
 */
export async function unpackArrival(
  arrival: Arrival,
  places: FilePlaces,
  onFiles: (count: number) => void,
): Promise<UnpackedPages> {
  const packed = await readPackedPages(arrival);
  const contents = new Map(packed.files.map((file) => [file.ref, file]));

  const pictures = new Map<MediaRef, MediaRef>();
  const isOnTheWay = (ref: MediaRef) => contents.has(ref) || (places.cloud !== null && isDataImageUrl(ref));
  for (const ref of new Set(packed.pages.flatMap((page) => collectPageMedia(page, isOnTheWay)))) {
    const file = contents.get(ref);
    const picture = file ? await readPackedFile(arrival, file) : dataUrlToBlob(ref);
    if (picture) pictures.set(ref, await keepPicture(places, picture));
  }

  const found = listAttachments(packed.pages);
  if (found.length > 0) onFiles(found.length);
  const kept = new Map<string, FileAttachment>();
  let missing = 0;
  for (const attachment of found) {
    const key = JSON.stringify(attachment);
    const file = contents.get(attachment.ref ?? "");
    if (kept.has(key)) continue;
    kept.set(key, attachment);
    // A file that this device chose itself is opened from its own store there.
    if (!file && !places.cloud && places.bridge && !attachment.ref) continue;
    const content = file
      ? await readPackedFile(arrival, file)
      : await readAttachment(places, attachment).catch(() => null);
    if (content) kept.set(key, await keepFile(places, attachment, content));
    else missing++;
  }
  const pages = packed.pages.map((page) => mapPageMedia(page, (ref) => pictures.get(ref)));
  const change = (attachment: FileAttachment) => kept.get(JSON.stringify(attachment)) ?? attachment;
  return { pages: kept.size > 0 ? mapAttachments(pages, change) : pages, missing };
}
