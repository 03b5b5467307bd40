import type { NotesLock } from "../../api/contract/records.ts";
import { exportNotesKey, importNotesKey, openBytes, sealBytes } from "../../api/sealing.ts";
import { base64ToBytes, bytesToBase64 } from "../../model/bytes.ts";
import { desktop, phone } from "../../platform/shell.ts";
import { keepLocalEntry, readLocalRecord, removeLocalEntry } from "../../store/device/localEntries.ts";
import { deviceKey } from "./deviceKey.ts";

/* An unlocked device stays unlocked for a while. Whatever fails here only means unlocking again. */

const keptForMs = 720 * 60 * 60 * 1000;
const keyPrefix = "norvi-notes-key:";
const vaultPrefix = "norvi-notes-vault:";
const cacheLabel = "ruvel/device/notes-key";

let held: { userId: string; key: CryptoKey } | null = null;

/** An app belongs to its person; a browser's tab may be shared, so its key goes with the tab. */
const keyStorage = () => (desktop() || phone() ? localStorage : sessionStorage);

export async function rememberNotesKey(userId: string, key: CryptoKey, now = Date.now()): Promise<void> {
  held = { userId, key };
  try {
    const raw = base64ToBytes(await exportNotesKey(key));
    const sealed = bytesToBase64(await sealBytes(await deviceKey(), raw, cacheLabel));
    // Signed out meanwhile: nothing may stay behind.
    if (held?.key === key) keyStorage().setItem(keyPrefix + userId, `${now + keptForMs}:${sealed}`);
  } catch {
    // The key then lasts as long as the page.
  }
}

export async function recallNotesKey(userId: string, now = Date.now()): Promise<CryptoKey | null> {
  if (held?.userId === userId) return held.key;
  try {
    const entry = keyStorage().getItem(keyPrefix + userId);
    if (!entry) return null;
    const end = entry.indexOf(":");
    if (!(now <= Number(entry.slice(0, end)))) {
      keyStorage().removeItem(keyPrefix + userId);
      return null;
    }
    const raw = await openBytes(await deviceKey(), base64ToBytes(entry.slice(end + 1)), cacheLabel);
    const key = await importNotesKey(raw);
    if (keyStorage().getItem(keyPrefix + userId) !== entry) return null;
    held = { userId, key };
    return key;
  } catch {
    return null;
  }
}

/** At sign-out: this device opens nothing any more. */
export function forgetNotesKeys(): void {
  held = null;
  for (const pick of [() => localStorage, () => sessionStorage]) {
    try {
      const storage = pick();
      for (const key of Object.keys(storage)) if (key.startsWith(keyPrefix)) storage.removeItem(key);
    } catch {
      // Storage that cannot be read holds no key either.
    }
  }
}

/** The server's last answer about the notes lock, to unlock without a connection. */
export function readCachedVault(userId: string): NotesLock | null {
  const lock = readLocalRecord(vaultPrefix + userId);
  return "vault" in lock ? (lock as unknown as NotesLock) : null;
}

export function writeCachedVault(userId: string, lock: NotesLock): void {
  if (lock.vault) keepLocalEntry(vaultPrefix + userId, JSON.stringify(lock));
  else removeLocalEntry(vaultPrefix + userId);
}
