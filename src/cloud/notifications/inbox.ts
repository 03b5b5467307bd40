import type { ApiClient } from "../../api/apiClient.ts";
import { readLocalEntry } from "../../store/device/localEntries.ts";
import {
  type NotificationCentreState,
  type NotificationItem,
  readCentreState,
  withinBounds,
} from "./centreState.ts";
import { showNotifications } from "./shownNotifications.ts";

/** The signed-in person's notifications while the service runs. */
export interface Inbox {
  readonly userId: string;
  readonly api: Pick<ApiClient, "token" | "get" | "post">;
  /** Answers whether the person is in that workspace; if not, the item may lead to a page shared with them. */
  readonly switchWorkspace: (id: string, item: NotificationItem) => boolean;
  /** Change it through `changeState` only. */
  state: NotificationCentreState;
  /** The stored text that `state` stands for. */
  storedText: string | null;
  /** Mentions and assignments as the server last listed them. */
  serverItems: NotificationItem[];
  /** The last request that marks items read: a list asked for before it ended may be out of date. */
  marking: Promise<unknown>;
  /** The phone's address for pushes, and whether the server really sends some. */
  pushToken: string | null;
  serverDelivers: boolean;
}

let inbox: Inbox | null = null;

const storageKey = (userId: string) => `norvi-notifications:${userId}`;

/** The inbox of the person signed in now. After waiting for something, compare: it may be another one. */
export const currentInbox = (): Inbox | null => inbox;

export function openInbox(person: Pick<Inbox, "userId" | "api" | "switchWorkspace">): Inbox {
  const storedText = readLocalEntry(storageKey(person.userId));
  inbox = {
    ...person,
    state: readCentreState(storedText),
    storedText,
    serverItems: [],
    marking: Promise.resolve(),
    pushToken: null,
    serverDelivers: false,
  };
  publish();
  return inbox;
}

export function closeInbox(): void {
  inbox = null;
  publish();
}

/** Makes the one list that the interface shows, the latest first. */
export function publish(): void {
  const items = inbox ? [...inbox.state.items, ...inbox.serverItems] : [];
  showNotifications(items.sort((a, b) => b.createdAt - a.createdAt));
}

/** Takes over what another window of this device stored meanwhile. */
function readOtherWindows(open: Inbox): boolean {
  const text = readLocalEntry(storageKey(open.userId));
  if (text === open.storedText) return false;
  open.storedText = text;
  open.state = readCentreState(text);
  return true;
}

export function followOtherWindows(event: StorageEvent): void {
  if (inbox && event.key === storageKey(inbox.userId) && readOtherWindows(inbox)) publish();
}

/** Changes what the device remembers, from its newest state, and shows the result. */
export function changeState(change: (state: NotificationCentreState) => NotificationCentreState): void {
  if (!inbox) return;
  readOtherWindows(inbox);
  const changed = change(inbox.state);
  if (changed !== inbox.state) {
    inbox.state = withinBounds(changed);
    const text = JSON.stringify(inbox.state);
    try {
      localStorage.setItem(storageKey(inbox.userId), text);
      inbox.storedText = text;
    } catch {
      // The state then lasts as long as the page.
    }
  }
  publish();
}

/** Marks items read or unread, here at once and on the server. */
export function markNotificationsRead(ids: readonly string[] | "all", read = true): void {
  const open = inbox;
  if (!open) return;
  const isMeant = (item: NotificationItem) => item.read !== read && (ids === "all" || ids.includes(item.id));
  const mark = (items: NotificationItem[]) =>
    items.some(isMeant) ? items.map((item) => (isMeant(item) ? { ...item, read } : item)) : items;

  const changedIds = open.serverItems.filter(isMeant).map((item) => item.id);
  open.serverItems = mark(open.serverItems);
  changeState((state) => {
    const items = mark(state.items);
    return items === state.items ? state : { ...state, items };
  });

  if (!open.api.token || (ids !== "all" && changedIds.length === 0)) return;
  const body = ids === "all" ? { all: true, unread: !read } : { ids: changedIds, unread: !read };
  // When it fails, the next list of the server says what holds.
  const sent = open.api.post("/api/notifications/read", body, { quiet: true }).catch(() => {});
  open.marking = Promise.all([open.marking, sent]);
}
