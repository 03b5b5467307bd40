import type { PageMap } from "../../model/pageMap.ts";
import type { NotificationItem } from "./centreState.ts";
import { currentInbox, markNotificationsRead } from "./inbox.ts";
import { notifications } from "./shownNotifications.ts";

/** The workspace on screen, and how to show the place of an item in it. */
interface AttachedWorkspace {
  workspaceId: string;
  /** Null outside a team workspace. */
  teamId: string | null;
  pages: PageMap;
  open(item: NotificationItem): void;
}

let attached: AttachedWorkspace | null = null;
/** Chosen while another workspace was open. */
let waitingItem: NotificationItem | null = null;

/** The new workspace draws its pages before it scrolls to a block. */
const openingPause = 50;

export const attachedWorkspace = (): AttachedWorkspace | null => attached;

/** Tells the notifications which workspace is open; the answer takes it back. */
export function attachNotificationWorkspace(
  workspaceId: string,
  teamId: string | null,
  pages: PageMap,
  open: (item: NotificationItem) => void,
): () => void {
  const workspace = { workspaceId, teamId, pages, open };
  attached = workspace;
  if (waitingItem?.workspaceId === workspaceId) {
    const item = waitingItem;
    waitingItem = null;
    setTimeout(() => attached?.workspaceId === workspaceId && attached.open(item), openingPause);
  }
  return () => {
    if (attached === workspace) attached = null;
  };
}

export function updateNotificationPages(workspaceId: string, pages: PageMap): void {
  if (attached?.workspaceId === workspaceId) attached.pages = pages;
}

/** Opens the place of an inbox item, in its own workspace. */
export function openNotification(id: string): void {
  const item = notifications().find((one) => one.id === id);
  if (!item) return;
  markNotificationsRead([id]);
  if (attached?.workspaceId === item.workspaceId) {
    attached.open(item);
    return;
  }
  waitingItem = item;
  if (!currentInbox()?.switchWorkspace(item.workspaceId, item)) waitingItem = null;
}

export function forgetWaitingNotification(): void {
  waitingItem = null;
}
