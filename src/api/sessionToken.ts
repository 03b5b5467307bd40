const storageKey = "norvi-token";

/** The token of the current sign-in on this device. */
export function loadSessionToken(): string | null {
  try {
    return localStorage.getItem(storageKey);
  } catch {
    return null;
  }
}

export function storeSessionToken(token: string | null): void {
  try {
    if (token === null) localStorage.removeItem(storageKey);
    else localStorage.setItem(storageKey, token);
  } catch {
    // Signed in until the window closes.
  }
}
