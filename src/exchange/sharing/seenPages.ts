import type { SharedPageRecord } from "../../api/contract/sharing.ts";
import { keepLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";
import { deviceStorage, readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";
import { listPageKeys, pageKey } from "./pageKeys.ts";
import type { SharedPageRef } from "./sharingRequests.ts";

/*
 * Pages of other workspaces as somebody saw them last, for when there is no connection. They stand beside the
 * notes; an entry in local storage tells which there are.
 */

export type SeenPage = Pick<SharedPageRecord, "page" | "version" | "teamName" | "role" | "people">;

const prefix = "ruvel.shared-seen:";

/** `leaving` when the window may be about to close. */
export async function keepSeenPage(
  userId: string,
  ref: SharedPageRef,
  seen: SeenPage,
  leaving: boolean,
): Promise<void> {
  const key = pageKey(prefix, userId, ref);
  keepLocalEntry(key, "1");
  try {
    await (leaving ? deviceStorage().writeNow(key, seen, []) : writeStoredValue(key, seen));
  } catch (error) {
    console.error("A shared page could not be kept for later", error);
  }
}

export async function readSeenPage(userId: string, ref: SharedPageRef): Promise<SeenPage | null> {
  try {
    return (await readStoredValue(pageKey(prefix, userId, ref))) as SeenPage | null;
  } catch (error) {
    console.error("A shared page that was kept could not be read", error);
    return null;
  }
}

export async function forgetSeenPage(userId: string, ref: SharedPageRef): Promise<void> {
  const key = pageKey(prefix, userId, ref);
  try {
    await writeStoredValue(key, null);
    removeLocalEntry(key);
  } catch {
    // The next look at what is shared tries again.
  }
}

/** Forgets what is not shared with the person any more. */
export function forgetOtherSeenPages(userId: string, shared: readonly SharedPageRef[]): void {
  for (const ref of listPageKeys(prefix, userId)) {
    const isShared = shared.some(({ teamId, pageId }) => teamId === ref.teamId && pageId === ref.pageId);
    if (!isShared) void forgetSeenPage(userId, ref);
  }
}
