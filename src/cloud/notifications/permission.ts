import { desktop, phone } from "../../platform/shell.ts";
import { scheduleDeviceReminders } from "./reminders/deviceReminders.ts";

/** Asks the person to allow notifications, where the system wants to be asked. */
export async function requestNotificationPermission(): Promise<void> {
  try {
    const phoneShell = phone();
    if (phoneShell) {
      await phoneShell.notifications.requestPermission();
      void scheduleDeviceReminders();
    } else if (!desktop()?.notify && "Notification" in window && Notification.permission === "default") {
      await Notification.requestPermission();
    }
  } catch {
    // Without an answer nothing is shown; the inbox has everything.
  }
}
