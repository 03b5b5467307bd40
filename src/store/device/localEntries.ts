/* Local storage may be switched off or full: reading then finds nothing. */

export function readLocalEntry(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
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
