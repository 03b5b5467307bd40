import { phone } from "../../platform/shell.ts";
import { currentInbox } from "./inbox.ts";
import { isAnnounced } from "./notificationSettings.ts";
import { openNotification } from "./openNotification.ts";
import { requestNotificationPermission } from "./permission.ts";
import { scheduleDeviceReminders } from "./reminders/deviceReminders.ts";
import { fireDueReminders } from "./reminders/reminderService.ts";
import { fetchServerNotifications } from "./serverNotifications.ts";
import { toastNotification } from "./showNotification.ts";
import { notifications } from "./shownNotifications.ts";

/** Opens an item that was tapped outside the app, which may not have heard of it yet. */
async function openNotificationFromTap(id: unknown): Promise<void> {
  if (typeof id !== "string") return;
  // The system showed this reminder by itself; the app looks for due ones only now and then.
  fireDueReminders();
  const isKnown = () => notifications().some((item) => item.id === id);
  if (!isKnown()) await fetchServerNotifications();
  openNotification(id);
}

/** Tells the server where this phone can be reached, and for what. */
export async function registerPushToken(): Promise<void> {
  const inbox = currentInbox();
  const platform = phone()?.platform;
  if (!inbox?.api.token || !inbox.pushToken || !platform) return;
  const kinds = (["mention", "assign"] as const).filter((kind) => isAnnounced(kind));
  const body = { token: inbox.pushToken, platform, kinds };
  try {
    const answer = await inbox.api.post("/api/push-tokens", body, { quiet: true });
    inbox.serverDelivers = (answer as { delivers?: boolean }).delivers === true;
  } catch {
    // The app goes on announcing by itself.
  }
}

/** In the phone shell: hears taps and pushes, and asks for the permissions that they need. */
export function listenPushNotifications(): () => void {
  const shell = phone();
  if (!shell) return () => {};
  const stops = [
    shell.notifications.onTap((id) => void openNotificationFromTap(id)),
    shell.push.onTap((id) => void openNotificationFromTap(id)),
    shell.push.onToken((token) => {
      const inbox = currentInbox();
      if (inbox) inbox.pushToken = token;
      void registerPushToken();
    }),
    shell.push.onReceived(async (id) => {
      await fetchServerNotifications();
      const item = notifications().find((one) => one.id === id);
      if (item) toastNotification(item);
    }),
  ];
  // Android phones are reached by the app's own stream, so they register for no pushes.
  if (shell.platform === "android") void requestNotificationPermission();
  else void registerForPushes(shell.push).catch(() => {});
  return () => {
    for (const stop of stops) stop();
  };
}

async function registerForPushes(push: NonNullable<ReturnType<typeof phone>>["push"]): Promise<void> {
  const isGranted = await push.requestPermission();
  void scheduleDeviceReminders();
  if (isGranted) await push.register();
}
