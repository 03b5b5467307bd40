/*
 * Collects the file references of a page, reads each file as a data URL and returns the page with
 * the references replaced.
 */
import { isFileRef } from "../../model/media/mediaRefs.ts";
import { collectPageMedia, mapPageMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Page } from "../../model/records.ts";
import { readAsDataUrl, type TeamFileStore } from "../../store/files/teamFileStore.ts";

/** The page with its stored pictures inside it, for places that cannot reach the file store. */
export async function inlinePictures(
  page: Page,
  files: Pick<TeamFileStore, "blob"> | null,
  onPrepare: (count: number) => void,
): Promise<Page> {
  // The set makes a picture used twice be fetched and counted once.
  const refs = files ? [...new Set(collectPageMedia(page, isFileRef))] : [];
  if (!files || refs.length === 0) return page;
  onPrepare(refs.length);
  const inline = new Map<MediaRef, MediaRef>();
  // Files are read one after another, and one failure rejects the whole call, so no half-filled
  // page is returned.
  for (const ref of refs) inline.set(ref, await readAsDataUrl(await files.blob(ref)));
  return mapPageMedia(page, (value) => inline.get(value));
}
