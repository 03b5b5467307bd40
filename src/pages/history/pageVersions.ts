import type { Page } from "../../model/records.ts";
import { withoutLockedRows } from "./lockedRows.ts";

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
async function inSnapshots(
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

/**
 * Keeps one version of the page and lets go of all but its latest ones. The page must not need the notes
 * password; rows on it that do are kept without what is written in them.
 */
export function savePageVersion(scope: string, page: Page, at = Date.now()): Promise<void> {
  const readable = { ...page, blocks: withoutLockedRows(page.blocks) };
  return inSnapshots("readwrite", (snapshots) => {
    snapshots.add({ scope, pageId: page.id, at, page: readable });
    const keys = snapshots.index("page").getAllKeys(pageHistoryRange(scope, page.id));
    keys.onsuccess = () => {
      for (const key of keys.result.slice(0, -historyKeepPerPage)) snapshots.delete(key);
    };
  });
}

/** The versions kept of a page, newest first. */
export async function listPageVersions(scope: string, pageId: string): Promise<PageVersion[]> {
  let versions: PageVersion[] = [];
  await inSnapshots("readonly", (snapshots) => {
    const found = snapshots.index("page").getAll(pageHistoryRange(scope, pageId));
    found.onsuccess = () => {
      versions = found.result.reverse();
    };
  });
  return versions;
}
