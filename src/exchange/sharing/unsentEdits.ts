import type { PushOrigin } from "../../api/contract/records.ts";
import type { SharedPageRecord } from "../../api/contract/sharing.ts";
import type { Page } from "../../model/records.ts";
import { readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";
import { readStoredValue, writeStoredValue } from "../../store/device/storedValues.ts";
import { listPageKeys, pageKey } from "./pageKeys.ts";
import type { SharedPageRef } from "./sharingRequests.ts";

/*
 * Edits of other workspaces' pages that their server has not taken yet. They wait on this device: in local
 * storage, which holds also what a page leaves in its last moment, and beside the notes where it is too small.
 */

export interface UnsentEdits extends Pick<SharedPageRecord, "teamName" | "role" | "people"> {
  /** The page as the server had it. */
  base: { version: number; page: Page };
  page: Page;
  /** What was sent last, while no answer has come: the server may have it. */
  sent?: SentPage;
}

export interface SentPage {
  origin: PushOrigin;
  page: Page;
}

const prefix = "ruvel.shared-edits:";
const large = "large";

const keyOf = (userId: string, ref: SharedPageRef) => pageKey(prefix, userId, ref);

export function keepUnsentEdits(userId: string, ref: SharedPageRef, edits: UnsentEdits): void {
  const key = keyOf(userId, ref);
  try {
    localStorage.setItem(key, JSON.stringify(edits));
  } catch {
    localStorage.setItem(key, large);
    writeStoredValue(key, edits).catch((error) =>
      console.error("Edits of a shared page could not be kept", error),
    );
  }
}

export async function readUnsentEdits(userId: string, ref: SharedPageRef): Promise<UnsentEdits | null> {
  const key = keyOf(userId, ref);
  const text = readLocalEntry(key);
  if (!text) return null;
  try {
    return (text === large ? await readStoredValue(key) : JSON.parse(text)) as UnsentEdits | null;
  } catch (error) {
    console.error("Edits of a shared page could not be read", error);
    return null;
  }
}

export function forgetUnsentEdits(userId: string, ref: SharedPageRef): void {
  const key = keyOf(userId, ref);
  if (readLocalEntry(key) === large) writeStoredValue(key, null).catch(() => {});
  removeLocalEntry(key);
}

/** The pages for which a person's edits wait here. */
export const listUnsentEdits = (userId: string): SharedPageRef[] => listPageKeys(prefix, userId);
