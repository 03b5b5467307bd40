import { mediaRefPattern } from "../../model/media/mediaRefs.ts";
import type { MediaRef, Page } from "../../model/records.ts";
import { MediaStore } from "../../store/files/mediaStore.ts";
import { sameVersionContent } from "./sameVersion.ts";

/** A state of a page kept on this device. */
export interface PageVersion {
  id: number;
  scope: string;
  pageId: string;
  /** When the state was kept; for the state before the first change, when it was last edited. */
  at: number;
  page: Page;
}

const historyKeepPerPage = 50;

export function openHistoryDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open("norvi-history", 1);
    request.onupgradeneeded = () => {
      const snapshots = request.result.createObjectStore("snapshots", { keyPath: "id", autoIncrement: true });
      snapshots.createIndex("page", ["scope", "pageId", "at"]);
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

export function pageHistoryRange(scope: string, pageId: string): IDBKeyRange {
  return IDBKeyRange.bound([scope, pageId, 0], [scope, pageId, Number.POSITIVE_INFINITY]);
}

/** Runs `work` in one transaction of its own; the connection closes however it ends. */
export async function inSnapshots(
  mode: IDBTransactionMode,
  work: (snapshots: IDBObjectStore) => void,
): Promise<void> {
  const database = await openHistoryDatabase();
  try {
    await new Promise<void>((resolve, reject) => {
      const transaction = database.transaction("snapshots", mode);
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
      work(transaction.objectStore("snapshots"));
    });
  } finally {
    database.close();
  }
}

/*
 * Pictures stand inside the notes of a device and hardly ever change: the versions of a page share one copy of
 * each. These lie beside the versions, without the fields by which versions are found.
 */
export interface VersionPicture {
  id: string;
  dataUrl: string;
}
export const pictureId = (scope: string, pageId: string, ref: MediaRef) => [scope, pageId, ref].join("/");
export const pictureRange = (scope: string, pageId: string) =>
  IDBKeyRange.bound(pictureId(scope, pageId, ""), pictureId(scope, pageId, "\uffff"));

/** A page with references in place of its pictures, and the pictures by these. */
async function withoutPictures(page: Page): Promise<[page: Page, pictures: ReadonlyMap<MediaRef, string>]> {
  const pictures = new Map<MediaRef, string>();
  const media = new MediaStore({
    has: async () => false,
    put: async (hash, dataUrl) => void pictures.set(`norvi-media:${hash}`, dataUrl),
  });
  return [await media.prepare(page), pictures];
}

/** What is to be kept of a page, and when it was so. */
export interface NewVersion {
  scope: string;
  page: Page;
  at: number;
  /** It is passed over when the newest version equals it. */
  mayBeKnown: boolean;
}

/** Keeps a version and lets go of all but the latest ones of its page. */
export async function storeVersion({ scope, page, at, mayBeKnown }: NewVersion): Promise<void> {
  const [light, pictures] = await withoutPictures(page);
  const version = { scope, pageId: page.id, at, page: light };
  await inSnapshots("readwrite", (snapshots) => {
    if (!mayBeKnown) {
      addVersion(snapshots, version, pictures);
      return;
    }
    const newest = snapshots.index("page").openCursor(pageHistoryRange(scope, page.id), "prev");
    newest.onsuccess = () => {
      const known: PageVersion | undefined = newest.result?.value;
      if (!known || !sameVersionContent(known.page, light)) addVersion(snapshots, version, pictures);
    };
  });
}

function addVersion(
  snapshots: IDBObjectStore,
  version: Omit<PageVersion, "id">,
  pictures: ReadonlyMap<MediaRef, string>,
): void {
  const { scope, pageId } = version;
  for (const [ref, dataUrl] of pictures) {
    const id = pictureId(scope, pageId, ref);
    const known = snapshots.getKey(id);
    known.onsuccess = () => {
      if (known.result === undefined) snapshots.add({ id, dataUrl } satisfies VersionPicture);
    };
  }
  snapshots.add(version);
  const keys = snapshots.index("page").getAllKeys(pageHistoryRange(scope, pageId));
  keys.onsuccess = () => {
    // In the order in which they were kept, whatever the clock said then.
    const old = (keys.result as number[]).sort((a, b) => a - b).slice(0, -historyKeepPerPage);
    for (const key of old) snapshots.delete(key);
    if (old.length > 0) dropUnusedPictures(snapshots, scope, pageId);
  };
}

function dropUnusedPictures(snapshots: IDBObjectStore, scope: string, pageId: string): void {
  const pictures = snapshots.getAllKeys(pictureRange(scope, pageId));
  pictures.onsuccess = () => {
    if (pictures.result.length === 0) return;
    const versions = snapshots.index("page").getAll(pageHistoryRange(scope, pageId));
    versions.onsuccess = () => {
      const refs = JSON.stringify(versions.result).match(mediaRefPattern);
      const used = new Set(refs?.map((ref) => pictureId(scope, pageId, ref)));
      for (const id of pictures.result) if (!used.has(String(id))) snapshots.delete(id);
    };
  };
}
