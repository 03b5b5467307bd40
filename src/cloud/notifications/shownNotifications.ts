import { useSyncExternalStore } from "react";
import type { NotificationItem } from "./centreState.ts";

/*
 * The one list that the interface shows. It is empty until the service runs, whose code comes after the first
 * screen.
 */

let shown: readonly NotificationItem[] = [];
const subscribers = new Set<() => void>();

export function showNotifications(items: readonly NotificationItem[]): void {
  shown = items;
  for (const subscriber of [...subscribers]) subscriber();
}

export const notifications = (): readonly NotificationItem[] => shown;

/** Every notification of the signed-in person, the latest first. */
export function useNotifications(): readonly NotificationItem[] {
  return useSyncExternalStore(subscribe, notifications);
}

function subscribe(subscriber: () => void): () => void {
  subscribers.add(subscriber);
  return () => {
    subscribers.delete(subscriber);
  };
}
