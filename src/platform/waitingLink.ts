import { useSyncExternalStore } from "react";

/** What a link asked for when it opened the interface, until somebody can answer it. */
export interface WaitingLink<Value> {
  set(value: Value | null): void;
  /** The value that waits, as it changes. */
  use(): Value | null;
  /** Takes it out. */
  take(): Value | null;
  /** Lets a value wait for the next page of this tab, after a reload, and not for this one. */
  keepForReload(value: Value | null): void;
}

/**
 * It waits in the tab's own storage, so that signing in, with all its reloads, does not lose it. `read` checks
 * what is found there.
 */
export function createWaitingLink<Value>(
  storageKey: string,
  read: (kept: unknown) => Value | null,
): WaitingLink<Value> {
  const listeners = new Set<() => void>();
  let waiting = readKept();

  function readKept(): Value | null {
    try {
      return read(JSON.parse(sessionStorage.getItem(storageKey) ?? "null"));
    } catch {
      return null;
    }
  }

  function keepForReload(value: Value | null): void {
    try {
      if (value === null) sessionStorage.removeItem(storageKey);
      else sessionStorage.setItem(storageKey, JSON.stringify(value));
    } catch {
      // It waits as long as the window is open.
    }
  }

  function set(value: Value | null): void {
    waiting = value;
    keepForReload(value);
    for (const listener of [...listeners]) listener();
  }

  function subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  return {
    set,
    keepForReload,
    use: () => useSyncExternalStore(subscribe, () => waiting),
    take() {
      const value = waiting;
      if (value !== null) set(null);
      return value;
    },
  };
}

/** Takes parts of the query out of the address, and answers what they said. */
export function takeFromAddress<Name extends string>(...names: Name[]): Record<Name, string | null> {
  const address = new URL(window.location.href);
  const found = {} as Record<Name, string | null>;
  for (const name of names) {
    found[name] = address.searchParams.get(name);
    address.searchParams.delete(name);
  }
  if (names.some((name) => found[name] !== null)) {
    window.history.replaceState(window.history.state, "", address);
  }
  return found;
}
