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

/** Calls back when another tab signs in or out; the answer ends that. */
export function onSessionTokenChanged(callback: (token: string | null) => void): () => void {
  const hear = ({ key }: StorageEvent) => {
    if (key === storageKey || key === null) callback(loadSessionToken());
  };
  window.addEventListener("storage", hear);
  return () => window.removeEventListener("storage", hear);
}
