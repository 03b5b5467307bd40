import { ApiError } from "../../../api/apiError.ts";
import type { Time } from "../../../model/records.ts";
import { waitOrAbort } from "./pauses.ts";

/** Why a picture or file was not stored, in a sentence. */
export interface Skipped {
  skipped: string;
}

/** Told when uploads go on after the server's rate limit, and null once they do. */
export type OnWait = (until: Time | null) => void;

/** The server cannot be reached: the device may be another place. */
export const offlineMarker = Symbol("offline");

/** What all uploads of one store know of the workspace's storage. */
export interface StorageState {
  isFull: boolean;
}

const second = 1000;
const mostRetries = 4;
const storageFull = "The workspace's storage is full";
const unreachable = "Could not reach the server";

/** Uploads something, through the server's rate limit and through short outages. */
export async function uploadWithRetry<Result>(
  upload: () => Promise<Result>,
  {
    signal,
    onWait,
    full,
    unsupported,
  }: { signal: AbortSignal; onWait: OnWait; full: StorageState; unsupported: string },
): Promise<Result | Skipped | typeof offlineMarker> {
  for (let attempt = 0; ; attempt++) {
    if (full.isFull) return { skipped: storageFull };
    try {
      return await upload();
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      if (error.status === 429) {
        const wait = (Number(error.data.retryAfter) || 60) * second;
        onWait(Date.now() + wait);
        // Not all at once.
        await waitOrAbort(wait + Math.random() * 1.5 * second, signal);
        onWait(null);
        continue;
      }
      // Without room on its disk the server takes nothing more, either.
      if (error.code === "storage_full" || error.code === "disk_full") {
        full.isFull = true;
        return { skipped: storageFull };
      }
      if (error.status === 413) return { skipped: "Larger than the server accepts" };
      if (error.status === 415) return { skipped: unsupported };
      if (!error.isNetwork && error.status < 500) return { skipped: error.message };
      if (error.isNetwork && attempt === 0 && !navigator.onLine) return offlineMarker;
      if (attempt >= mostRetries) return error.isNetwork ? offlineMarker : { skipped: unreachable };
      await waitOrAbort(2 ** (attempt + 1) * second, signal);
    }
  }
}

export const skippedOffline: Skipped = { skipped: unreachable };
export const tooLarge: Skipped = { skipped: "Larger than 512 MB: add it to its page by hand" };
export const notSaved: Skipped = { skipped: "Could not be saved" };
