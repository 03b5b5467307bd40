/*
 * Keeps a signed-in person's notifications going: it opens the inbox, fires due reminders and
 * exchanges news with the server, at once, on timers and when the page or the connection returns.
 * The inbox is shared by the whole module, so one service must be stopped before the next starts;
 * a late stop would close the new inbox.
 */
import { localize } from "../../i18n/localize.ts";
import { desktop } from "../../platform/shell.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { closeInbox, followOtherWindows, type Inbox, openInbox } from "./inbox.ts";
import { type NotificationSettings, storeNotificationSettings } from "./notificationSettings.ts";
import { forgetWaitingNotification, openNotification } from "./openNotification.ts";
import { sendNotificationOutbox } from "./outbox.ts";
import { requestNotificationPermission } from "./permission.ts";
import { listenPushNotifications, registerPushToken } from "./phonePushes.ts";
import { scheduleDeviceReminders } from "./reminders/deviceReminders.ts";
import { fireDueReminders, keepRemindersOf } from "./reminders/reminderService.ts";
import { fetchServerNotifications } from "./serverNotifications.ts";
import { showNotification } from "./showNotification.ts";

/**
 * While the timers run on time, a reminder appears at most about 20 seconds late.
 */
const reminderInterval = 20_000;
const serverInterval = 60_000;

/**
 * Runs while a person is signed in; the answer stops it. Where the person's workspaces are known, no other one
 * reminds of anything.
 */
export function startNotificationService(
  userId: string,
  api: Inbox["api"],
  switchWorkspace: Inbox["switchWorkspace"],
  workspaceIds?: readonly string[],
): () => void {
  openInbox({ userId, api, switchWorkspace });
  // Comes before the first firing, or a workspace that the person left could still remind.
  if (workspaceIds) keepRemindersOf(workspaceIds);
  fireDueReminders();
  const exchange = () => {
    void fetchServerNotifications();
    void sendNotificationOutbox();
  };
  exchange();

  // One signal removes the three window and document listeners together.
  const listening = new AbortController();
  const { signal } = listening;
  const stopNews = followEvent("norvi:notification", () => void fetchServerNotifications());
  window.addEventListener("online", exchange, { signal });
  window.addEventListener("storage", followOtherWindows, { signal });
  const comeBack = () => {
    // The page may end here.
    if (document.visibilityState !== "visible") return void sendNotificationOutbox({ isLeaving: true });
    // Browsers slow the timers of hidden pages, so catch up on return.
    fireDueReminders();
    exchange();
  };
  document.addEventListener("visibilitychange", comeBack, { signal });
  const timers = [
    setInterval(() => fireDueReminders(), reminderInterval),
    setInterval(exchange, serverInterval),
  ];
  const stopClicks = desktop()?.onNotificationClick?.(openNotification);
  const stopPushes = listenPushNotifications();

  return () => {
    for (const timer of timers) clearInterval(timer);
    listening.abort();
    stopNews();
    stopClicks?.();
    stopPushes();
    forgetWaitingNotification();
    closeInbox();
  };
}

/** Throws when the browser has no room for the chosen sound. */
export function saveNotificationSettings(settings: NotificationSettings): void {
  // Comes first: when it throws, neither the scheduled reminders nor the push registration change.
  storeNotificationSettings(settings);
  void scheduleDeviceReminders();
  void registerPushToken();
}

/** Shows what notifications look like. */
export async function sendTestNotification(): Promise<void> {
  await requestNotificationPermission();
  // The time in the id keeps repeated tests apart.
  await showNotification(
    `test_${Date.now()}`,
    localize("Ruvel notifications are on"),
    localize("This is how reminders and mentions will look."),
    () => {},
  );
}
