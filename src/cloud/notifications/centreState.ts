import type { NotificationRequest, ServerNotification } from "../../api/contract/records.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { ReminderEntry } from "./reminders/collectReminders.ts";

export type NotificationKind = "reminder" | "mention" | "assign";

/** One line of the inbox. */
export interface NotificationItem {
  id: string;
  kind: NotificationKind;
  workspaceId: string;
  /** Empty when it belongs to no page. */
  pageId: string;
  blockId?: string;
  databaseId?: string;
  rowId?: string;
  createdAt: number;
  read: boolean;
  /** Reminders: what it is about, and the page as it was called when the reminder was read. */
  snippet?: string;
  pageTitle?: string;
  title?: string;
  /** Reminders of add-ons: how they name the place themselves. */
  place?: string;
  /** Mentions and assignments: who did it, and where. */
  actorId?: string;
  actorName?: string;
  teamName?: string;
}

/** A mention or assignment that the server is still to pass on. */
export interface OutboxEntry extends NotificationRequest {
  teamId: string;
  /** When it was made, for what can still be taken back. */
  madeAt?: number;
}

/** What a device remembers of one person's notifications. */
export interface NotificationCentreState {
  /** Fired reminders, the latest first. */
  items: NotificationItem[];
  /** Keys of reminders that have fired, oldest first. */
  fired: string[];
  /** Ids of the server's items that were announced here, oldest first. */
  toasted: string[];
  outbox: OutboxEntry[];
  /** The reminders of every workspace that was opened here. */
  reminders: Record<string, ReminderEntry[]>;
  /** Ids of reminder items that the phone's system shows by itself. */
  scheduled: string[];
}

const emptyState: NotificationCentreState = {
  items: [],
  fired: [],
  toasted: [],
  outbox: [],
  reminders: {},
  scheduled: [],
};

type Stored = Record<string, unknown>;

const listOf = <Item>(list: unknown, holds: (item: unknown) => boolean): Item[] =>
  Array.isArray(list) ? list.filter(holds) : [];
const isText = (item: unknown) => typeof item === "string";
/** Whether an item is a record with a text in each of the fields. */
const hasTexts =
  (...fields: string[]) =>
  (item: unknown) =>
    isPlainObject(item) && fields.every((field) => isText(item[field]));

function soundState({
  items,
  fired,
  toasted,
  outbox,
  reminders,
  scheduled,
}: Stored): NotificationCentreState {
  const workspaces = Object.entries(isPlainObject(reminders) ? reminders : {});
  return {
    items: listOf(items, hasTexts("id", "kind", "workspaceId")),
    fired: listOf(fired, isText),
    toasted: listOf(toasted, isText),
    outbox: listOf(outbox, hasTexts("teamId", "key")),
    reminders: Object.fromEntries(workspaces.map(([id, entries]) => [id, listOf(entries, hasTexts("key"))])),
    scheduled: listOf(scheduled, isText),
  };
}

/** The stored state without what is damaged in it: the interface starts with this. */
export function readCentreState(text: string | null): NotificationCentreState {
  try {
    const stored: unknown = JSON.parse(text ?? "null");
    return isPlainObject(stored) ? soundState(stored) : emptyState;
  } catch {
    return emptyState;
  }
}

const allReminders = (state: NotificationCentreState) =>
  Object.entries(state.reminders).flatMap(([workspaceId, entries]) =>
    entries.map((entry) => reminderNotification(workspaceId, entry)),
  );

/** The state as it is stored, its lists cut to their bounds. */
export function withinBounds(state: NotificationCentreState): NotificationCentreState {
  return {
    ...state,
    items: state.items.slice(0, 200),
    fired: boundedFired(state, 2000),
    toasted: state.toasted.slice(-1000),
    scheduled: state.scheduled.slice(-500),
  };
}

/** A reminder that is still written somewhere must stay known as fired, or it would fire again. */
function boundedFired({ fired, reminders }: NotificationCentreState, most: number): string[] {
  if (fired.length <= most) return fired;
  const written = new Set(Object.values(reminders).flatMap((entries) => entries.map((entry) => entry.key)));
  let toDrop = fired.filter((key) => !written.has(key)).length - most;
  return fired.filter((key) => written.has(key) || toDrop-- <= 0);
}

export function reminderNotification(workspaceId: string, entry: ReminderEntry): NotificationItem {
  const { key, pageId = "", blockId, databaseId, rowId, due, snippet, pageTitle, title, place } = entry;
  return {
    id: `rem_${key}`,
    kind: "reminder",
    workspaceId,
    pageId,
    ...(blockId && { blockId }),
    ...(databaseId && { databaseId }),
    ...(rowId && { rowId }),
    createdAt: due,
    read: false,
    snippet,
    pageTitle,
    ...(title && { title }),
    ...(place && { place }),
  };
}

/**
 * The keys of reminders that came with a copy of what was told before: a page, a template made from it, or a
 * page made from that.
 */
export function copiesOfTold(
  { items }: NotificationCentreState,
  entries: readonly ReminderEntry[],
): string[] {
  const sayingOf = ({ blockId, databaseId, snippet = "", pageTitle }: Partial<ReminderEntry>, due: number) =>
    // Cells say the same in every row, and a date alone says nothing.
    JSON.stringify([due, snippet, !snippet || blockId === databaseId ? pageTitle : ""]);
  const told = new Set(items.map((item) => sayingOf(item, item.createdAt)));
  return entries.filter((entry) => told.has(sayingOf(entry, entry.due))).map(({ key }) => key);
}

/** Turns every reminder that is due into an inbox item, each once. */
export function fireReminders(
  state: NotificationCentreState,
  now: number,
): { state: NotificationCentreState; fired: NotificationItem[] } {
  const known = new Set(state.fired);
  const fired: NotificationItem[] = [];
  for (const [workspaceId, entries] of Object.entries(state.reminders)) {
    for (const entry of entries) {
      if (entry.due > now || known.has(entry.key)) continue;
      known.add(entry.key);
      fired.push(reminderNotification(workspaceId, entry));
    }
  }
  if (fired.length === 0) return { state, fired };
  const ids = new Set(fired.map((item) => item.id));
  const items = [...fired, ...state.items.filter((item) => !ids.has(item.id))];
  return { state: { ...state, fired: [...known], items }, fired };
}

/** Reminders that come due later, the next one first. */
export function upcomingReminders(state: NotificationCentreState, now: number): NotificationItem[] {
  const fired = new Set(state.fired.map((key) => `rem_${key}`));
  return allReminders(state)
    .filter((item) => item.createdAt > now && !fired.has(item.id))
    .sort((a, b) => a.createdAt - b.createdAt);
}

/** Ids of reminder items whose time has come. */
export function pastReminderIds(state: NotificationCentreState, now: number): Set<string> {
  return new Set(allReminders(state).flatMap((item) => (item.createdAt <= now ? [item.id] : [])));
}

export function serverItem(notification: ServerNotification): NotificationItem {
  const { id, kind, teamId, teamName, actorId, actorName, pageId, blockId, rowId } = notification;
  return {
    id,
    kind,
    workspaceId: teamId,
    pageId,
    // With a row, the server names its database as the block.
    ...(rowId ? { rowId, ...(blockId && { databaseId: blockId }) } : blockId && { blockId }),
    createdAt: notification.createdAt,
    read: notification.readAt !== null,
    ...(actorId && { actorId }),
    actorName,
    teamName,
  };
}
