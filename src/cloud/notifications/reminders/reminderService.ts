import { indexDatabases } from "../../../model/databaseIndex.ts";
import type { PageMap } from "../../../model/pageMap.ts";
import { phone } from "../../../platform/shell.ts";
import { copiesOfTold, fireReminders, type NotificationItem } from "../centreState.ts";
import { changeState, currentInbox } from "../inbox.ts";
import { mostAnnounced, toastNotification } from "../showNotification.ts";
import { collectReminders, type ReminderEntry } from "./collectReminders.ts";
import { scheduleDeviceReminders } from "./deviceReminders.ts";

/** Reminders of add-ons by workspace and add-on: each hands its own in again when it starts. */
const addonReminders = new Map<string, Map<string, readonly ReminderEntry[]>>();

/** Replaces the reminders of one add-on; call `refreshReminders` after it. */
export function setAddonReminders(
  workspaceId: string,
  addonId: string,
  entries: readonly ReminderEntry[],
): void {
  const ofWorkspace = addonReminders.get(workspaceId) ?? new Map();
  addonReminders.set(workspaceId, ofWorkspace.set(addonId, entries));
}

const day = 86_400_000;

/**
 * Whether a reminder that is new here came due long ago, and what holds it was not touched since: it comes from
 * another device, which has told of it, or with an import.
 */
function isOldNews(pages: PageMap, { due, pageId = "", databaseId = "", rowId }: ReminderEntry): boolean {
  const tooOld = Date.now() - day;
  if (due >= tooOld) return false;
  const rows = rowId ? indexDatabases(pages).get(databaseId)?.block.rows : undefined;
  const changedAt = rows?.find(({ id }) => id === rowId)?.updatedAt ?? pages[pageId]?.updatedAt;
  return changedAt !== undefined && changedAt < tooOld;
}

/** Reads the reminders of a workspace again, some moments after its pages changed. */
export function refreshReminders(workspaceId: string, pages: PageMap, userId: string | undefined): void {
  const inbox = currentInbox();
  if (!inbox) return;
  const written = collectReminders(pages, userId);
  const entries = [...written, ...[...(addonReminders.get(workspaceId)?.values() ?? [])].flat()];
  const stored = inbox.state.reminders[workspaceId] ?? [];
  if (JSON.stringify(entries) === JSON.stringify(stored)) return;
  const known = new Set(stored.map(({ key }) => key));
  const added = written.filter(({ key }) => !known.has(key));
  const oldNews = added.filter((entry) => isOldNews(pages, entry)).map(({ key }) => key);
  changeState((state) => ({
    ...state,
    reminders: { ...state.reminders, [workspaceId]: entries },
    fired: [...new Set([...state.fired, ...oldNews, ...copiesOfTold(state, added)])],
  }));
  fireDueReminders();
  void scheduleDeviceReminders();
}

/** Ends the reminders of workspaces that the person left or lost. */
export function keepRemindersOf(workspaceIds: readonly string[]): void {
  const reminders = Object.entries(currentInbox()?.state.reminders ?? {});
  if (reminders.every(([id]) => workspaceIds.includes(id))) return;
  changeState((state) => ({
    ...state,
    reminders: Object.fromEntries(
      Object.entries(state.reminders).filter(([id]) => workspaceIds.includes(id)),
    ),
  }));
  void scheduleDeviceReminders();
}

/** Puts every reminder that is due into the inbox, once, and announces the latest of them. */
export function fireDueReminders(now = Date.now()): void {
  const inbox = currentInbox();
  // Most looks find nothing: they must not draw the inbox anew.
  if (!inbox || fireReminders(inbox.state, now).fired.length === 0) return;
  let fired: NotificationItem[] = [];
  changeState((state) => {
    const result = fireReminders(state, now);
    fired = result.fired;
    return result.state;
  });
  // The phone's system has shown these by itself.
  const shown = new Set(phone() ? inbox.state.scheduled : []);
  const latest = fired.filter((item) => !shown.has(item.id)).sort((a, b) => b.createdAt - a.createdAt);
  for (const item of latest.slice(0, mostAnnounced)) toastNotification(item);
}
