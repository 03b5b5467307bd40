import { desktop, phone } from "../../platform/shell.ts";
import type { NotificationItem } from "./centreState.ts";
import { isAnnounced, readNotificationSettings } from "./notificationSettings.ts";
import { notificationText } from "./notificationTexts.ts";
import { openNotification } from "./openNotification.ts";

/** More at once would bury the screen; the inbox has them all. */
export const mostAnnounced = 3;

/** The number by which a phone's system knows a notification. */
export function nativeNotificationId(text: string): number {
  let hash = 0;
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  }
  return hash & 0x7fffffff;
}

/** Plays the person's own sound, when one is chosen. */
export function playNotificationSound(settings = readNotificationSettings()): void {
  if (settings.sound !== "custom" || !settings.customSound) return;
  // A browser that plays nothing before a click only leaves the notification silent.
  new Audio(settings.customSound).play().catch(() => {});
}

/**
 * Shows a system notification, with texts in the person's language. Clicks in the two shells come back
 * through their own events; `onClick` serves the browser. What the system refuses is not shown.
 */
export async function showNotification(
  id: string,
  title: string,
  body: string,
  onClick: () => void,
): Promise<void> {
  const silent = readNotificationSettings().sound !== "default";
  try {
    const [phoneShell, notify] = [phone(), desktop()?.notify];
    if (phoneShell) {
      return await phoneShell.notifications.show({ id: nativeNotificationId(id), title, body, item: id });
    }
    if (notify) {
      if (await notify({ id, title, body, silent })) playNotificationSound();
      return;
    }
    if (!("Notification" in window) || Notification.permission !== "granted") return;
    const shown = new Notification(title, { body, tag: id, silent });
    shown.onclick = () => {
      window.focus();
      onClick();
    };
    playNotificationSound();
  } catch {
    // The inbox has the item.
  }
}

/** Announces an inbox item, unless the person turned its kind off. */
export function toastNotification(item: NotificationItem): void {
  if (!isAnnounced(item.kind)) return;
  const { title, body } = notificationText(item);
  void showNotification(item.id, title, body, () => openNotification(item.id));
}
