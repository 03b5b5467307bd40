import { mapJsonStrings } from "../../model/media/jsonStrings.ts";
import { mediaRefPattern } from "../../model/media/mediaRefs.ts";
import type { MediaRef, Page } from "../../model/records.ts";
import { withoutLockedRows } from "./lockedRows.ts";
import { isLargePage, storeInThread } from "./storeInThread.ts";
import {
  inSnapshots,
  type PageVersion,
  pageHistoryRange,
  pictureId,
  pictureRange,
  storeVersion,
  type VersionPicture,
} from "./storeVersion.ts";

/**
 * Keeps one version of the page and lets go of all but its latest ones. The page must not need the notes
 * password; rows on it that do are kept without what is written in them. A state that `mayBeKnown` is passed over
 * when the newest version equals it.
 */
export async function savePageVersion(
  scope: string,
  page: Page,
  at = Date.now(),
  mayBeKnown = false,
): Promise<void> {
  const readable = { ...page, blocks: withoutLockedRows(page.blocks) };
  const version = { scope, page: readable, at, mayBeKnown };
  await (isLargePage(readable) ? storeInThread(version) : storeVersion(version));
}

/** The versions kept of a page, newest first. */
export async function listPageVersions(scope: string, pageId: string): Promise<PageVersion[]> {
  let versions: PageVersion[] = [];
  const pictures = new Map<MediaRef, string>();
  await inSnapshots("readonly", (snapshots) => {
    const found = snapshots.index("page").getAll(pageHistoryRange(scope, pageId));
    found.onsuccess = () => {
      versions = found.result.reverse();
    };
    const kept = snapshots.getAll(pictureRange(scope, pageId));
    kept.onsuccess = () => {
      for (const { id, dataUrl } of kept.result as VersionPicture[]) {
        pictures.set(id.slice(pictureId(scope, pageId, "").length), dataUrl);
      }
    };
  });
  if (pictures.size === 0) return versions;
  const pictureOf = (ref: MediaRef) => pictures.get(ref) ?? ref;
  // Where the reference is the whole text, all versions go on sharing the one picture.
  return mapJsonStrings(versions, (text) => pictures.get(text) ?? text.replace(mediaRefPattern, pictureOf));
}
