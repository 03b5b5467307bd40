import { phone } from "../../../platform/shell.ts";
import { pastReminderIds, upcomingReminders } from "../centreState.ts";
import { changeState, currentInbox } from "../inbox.ts";
import { isAnnounced } from "../notificationSettings.ts";
import { notificationText } from "../notificationTexts.ts";
import { nativeNotificationId } from "../showNotification.ts";

/** Phones accept about this many. */
const mostScheduled = 60;

let lastRun: Promise<void> = Promise.resolve();

/**
 * Hands the next reminders to the phone's system, which shows them also while the app is closed.
 * Runs follow each other. One that fails leaves its reminders to the app itself.
 */
export function scheduleDeviceReminders(): Promise<void> {
  lastRun = lastRun.then(replaceScheduled).catch(() => {});
  return lastRun;
}

async function replaceScheduled(): Promise<void> {
  const system = phone()?.notifications;
  const inbox = currentInbox();
  if (!system || !inbox) return;
  const isWanted = isAnnounced("reminder");

  const pending = await system.pending();
  const now = Date.now();
  // Without exact alarms the system may show a reminder some minutes late: those must not be taken back.
  const past = pastReminderIds(inbox.state, now);
  const isPast = (id: string) => past.has(id);
  const late = new Set(isWanted ? inbox.state.scheduled.filter(isPast).map(nativeNotificationId) : []);
  await system.cancel(pending.filter((id) => !late.has(id)));
  if (currentInbox() !== inbox) return;
  changeState((state) => ({ ...state, scheduled: state.scheduled.filter(isPast) }));

  const items = isWanted ? upcomingReminders(inbox.state, now).slice(0, mostScheduled) : [];
  if (items.length === 0) return;
  const notices = items.map((item) => ({
    id: nativeNotificationId(item.id),
    ...notificationText(item),
    item: item.id,
    at: item.createdAt,
  }));
  await system.schedule(notices, await system.exactAllowed());
  if (currentInbox() !== inbox) return;
  const ids = items.map((item) => item.id);
  changeState((state) => ({ ...state, scheduled: [...new Set([...state.scheduled, ...ids])] }));
}
