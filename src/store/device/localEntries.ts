import { isPlainObject } from "../../model/merge/deepEqual.ts";

/* Local storage may be switched off or full: reading then finds nothing. */

export function readLocalEntry(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** What stands there as JSON; null when nothing does, or nothing that can be read. */
export function readLocalJson(key: string): unknown {
  try {
    return JSON.parse(readLocalEntry(key) ?? "null");
  } catch {
    return null;
  }
}

/** The members of a stored object; none when there is no such object. */
export function readLocalRecord(key: string): Record<string, unknown> {
  const value = readLocalJson(key);
  return isPlainObject(value) ? value : {};
}

/** The keys that begin so. */
export function listLocalEntries(prefix: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(prefix));
  } catch {
    return [];
  }
}

/** For entries that may be lost: a failure is ignored. Notes are written with `localStorage.setItem`. */
export function keepLocalEntry(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Without it the device only forgets a preference.
  }
}

export function removeLocalEntry(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // Storage that cannot be changed cannot hold an entry of ours either.
  }
}
