import { localize } from "../../i18n/localize.ts";
import type { NotificationItem } from "./centreState.ts";
import { attachedWorkspace } from "./openNotification.ts";
import { rowTitleOf } from "./reminders/collectReminders.ts";

/*
 * These texts join the interface's words with what people wrote, and also reach system notifications.
 * So each is translated here, where the two can still be told apart.
 */

export function notificationTitle({ kind, title, actorName }: NotificationItem): string {
  if (kind === "reminder") return localize(title || "Reminder");
  const actor = actorName || localize("Someone");
  return localize(kind === "mention" ? `${actor} mentioned you` : `${actor} assigned you`);
}

/** Where it happened: under today's title while that workspace is open. */
export function notificationPlace(item: NotificationItem): string {
  const { pageId, databaseId, rowId } = item;
  const workspace = attachedWorkspace();
  if (workspace?.workspaceId === item.workspaceId) {
    const rowTitle = rowId && rowTitleOf(workspace.pages, { pageId, databaseId, rowId });
    if (rowTitle) return rowTitle;
    const page = workspace.pages[pageId];
    if (page) return page.title || localize("Untitled");
  }
  if (item.pageTitle) return item.pageTitle;
  return localize(item.teamName ? `a page in ${item.teamName}` : "a page");
}

/** The two texts of a system notification. */
export function notificationText(item: NotificationItem): { title: string; body: string } {
  const [title, place] = [notificationTitle(item), notificationPlace(item)];
  switch (item.kind) {
    case "reminder":
      return { title, body: [item.snippet, place].filter(Boolean).join(" — ") };
    case "mention":
      return { title, body: localize(`in ${place}`) };
    case "assign": {
      const actor = item.actorName || localize("Someone");
      return { title: localize(`${actor} assigned you to ${place}`), body: item.teamName ?? "" };
    }
  }
}

/** How long ago something was, for a line of the inbox. */
export function timeAgo(time: number, now = Date.now()): string {
  const minutes = Math.round((now - time) / 60_000);
  if (minutes < 1) return "Just now";
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.round(hours / 24);
  if (days < 7) return `${days}d ago`;
  return new Date(time).toLocaleDateString(undefined, { month: "short", day: "numeric" });
}
