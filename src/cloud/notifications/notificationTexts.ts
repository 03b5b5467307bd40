import { localize } from "../../i18n/localize.ts";
import type { NotificationItem } from "./centreState.ts";
import { attachedWorkspace } from "./openNotification.ts";
import { rowTitleOf } from "./reminders/collectReminders.ts";

/*
 * These texts join the interface's words with what people wrote, and also reach system notifications.
 * So each is translated here, where the two can still be told apart.
 */

/** A title as people wrote it; the name of what has none is the interface's own. */
const asWritten = (title: string) => (title === "Untitled" ? localize(title) : title);

export function notificationTitle({ kind, title, actorName }: NotificationItem): string {
  if (kind === "reminder") return title ? asWritten(title) : localize("Reminder");
  const actor = actorName || localize("Someone");
  return localize(kind === "mention" ? "{0} mentioned you" : "{0} assigned you", actor);
}

/** Where it happened: under today's title while that workspace is open, unless an add-on says it. */
export function notificationPlace(item: NotificationItem): string {
  if (item.place) return item.place;
  const { pageId, databaseId, rowId } = item;
  const workspace = attachedWorkspace();
  if (workspace?.workspaceId === item.workspaceId) {
    const rowTitle = rowId && rowTitleOf(workspace.pages, { pageId, databaseId, rowId });
    if (rowTitle) return asWritten(rowTitle);
    const page = workspace.pages[pageId];
    if (page) return page.title || localize("Untitled");
  }
  if (item.pageTitle) return asWritten(item.pageTitle);
  return item.teamName ? localize("a page in {0}", item.teamName) : localize("a page");
}

/** The two texts of a system notification. */
export function notificationText(item: NotificationItem): { title: string; body: string } {
  const [title, place] = [notificationTitle(item), notificationPlace(item)];
  switch (item.kind) {
    case "reminder":
      return { title, body: [item.snippet, place].filter(Boolean).join(" — ") };
    case "mention":
      return { title, body: localize("in {0}", place) };
    case "assign": {
      const actor = item.actorName || localize("Someone");
      return { title: localize("{0} assigned you to {1}", actor, place), body: item.teamName ?? "" };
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
