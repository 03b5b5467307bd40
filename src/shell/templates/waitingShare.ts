import { useSyncExternalStore } from "react";
import { desktop } from "../../platform/shell.ts";

/**
 * The template link with which the interface was opened. It waits in the tab's own storage until the
 * person has answered, so that signing in, with all its reloads, does not lose it.
 */
const storageKey = "ruvel.waiting-template";
const listeners = new Set<() => void>();

let waiting = readKept();

function readKept(): string | null {
  try {
    return sessionStorage.getItem(storageKey);
  } catch {
    return null;
  }
}

function setWaiting(id: string | null): void {
  waiting = id;
  try {
    if (id) sessionStorage.setItem(storageKey, id);
    else sessionStorage.removeItem(storageKey);
  } catch {
    // It waits as long as the window is open.
  }
  for (const listener of [...listeners]) listener();
}

/** Takes the id out of the address, and listens for links that the desktop app hands over. */
export function followTemplateLinks(): void {
  const address = new URL(window.location.href);
  const id = address.searchParams.get("template");
  if (id) {
    address.searchParams.delete("template");
    window.history.replaceState(window.history.state, "", address);
    setWaiting(id);
  }
  desktop()?.onOpenTemplate?.(setWaiting);
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function usePendingTemplateShare(): string | null {
  return useSyncExternalStore(subscribe, () => waiting);
}

export function clearPendingTemplateShare(): void {
  setWaiting(null);
}
