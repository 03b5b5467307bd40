/*
 * Checks how reminders fire once, how the stored state is bounded and repaired, and how inbox
 * times and phone notification ids come out. States are built from the empty one and passed
 * through the real functions, partly by way of JSON as when stored.
 */
import { describe, expect, test } from "vitest";
import { fireReminders, type NotificationCentreState, readCentreState, withinBounds } from "./centreState.ts";
import { timeAgo } from "./notificationTexts.ts";
import { nativeNotificationId } from "./showNotification.ts";

const reminder = (key: string, due: number) => ({ key, due, snippet: key, pageTitle: "" });
const stateWith = (change: Partial<NotificationCentreState>) => ({ ...readCentreState(null), ...change });

test("a reminder fires once, also when it is written twice or stored again", () => {
  const due = [reminder("a", 5), reminder("a", 5), reminder("later", 50)];
  const first = fireReminders(stateWith({ reminders: { w: due } }), 10);
  expect(first.fired.map((item) => item.id)).toEqual(["rem_a"]);
  // Going through JSON shows that the fired keys survive storage, not just memory.
  const again = fireReminders(readCentreState(JSON.stringify(first.state)), 20);
  expect(again.fired).toEqual([]);
  // A reminder due exactly now fires, and new items go in front of older ones.
  expect(fireReminders(again.state, 50).state.items.map((item) => item.id)).toEqual(["rem_later", "rem_a"]);
});

test("thousands of past reminders that are still written stay fired", () => {
  const past = Array.from({ length: 5000 }, (_, index) => reminder(`k${index}`, index));
  const { state } = fireReminders(stateWith({ reminders: { w: past }, fired: ["deleted"] }), 9999);
  // Of 5001 fired keys just "deleted" is no longer written, far below the bound of 2000, so
  // nothing is dropped.
  const kept = withinBounds(state);
  expect(fireReminders(kept, 9999).fired).toEqual([]);
  expect(kept.items).toHaveLength(200);
  // With no reminders written, the 3001 oldest keys go and the newest 2000 stay.
  const rewritten = withinBounds({ ...kept, reminders: {} });
  expect([rewritten.fired.length, rewritten.fired.at(-1)]).toEqual([2000, "k4999"]);
});

// The first two texts fail to parse; the others parse, but not to an object.
test.each(["", "{", "null", "7"])("a stored %j gives the empty state", (text) => {
  expect(readCentreState(text)).toEqual(readCentreState(null));
});

describe("the time of an inbox line", () => {
  const [minute, hour, day] = [60_000, 3_600_000, 86_400_000];
  test.each([
    [29_000, "Just now"],
    [30_000, "1m ago"],
    [59 * minute, "59m ago"],
    [59.5 * minute, "1h ago"],
    [23 * hour, "23h ago"],
    [6 * day, "6d ago"],
  ])("%i ms ago reads %s", (past, text) => expect(timeAgo(1e12 - past, 1e12)).toBe(text));
  test("6.5 days ago reads as a date", () => expect(timeAgo(1e12 - 6.5 * day, 1e12)).not.toMatch(/ago/));
});

test("a phone knows a notification by the low 31 bits of its hash", () => {
  expect([nativeNotificationId("abc"), nativeNotificationId("reminder")]).toEqual([96354, 1628881010]);
});

test("of a damaged state everything sound is kept, and the rest does not stop the start", () => {
  const item = { id: "rem_a", kind: "reminder", workspaceId: "w", pageId: "", createdAt: 1, read: false };
  const text = JSON.stringify({
    items: [null, { id: 5 }, item],
    fired: 7,
    outbox: [null],
    reminders: { w: [null, reminder("a", 5)], x: 5 },
  });
  const state = readCentreState(text);
  expect(state).toEqual(stateWith({ items: [item as never], reminders: { w: [reminder("a", 5)], x: [] } }));
  // The list of fired keys was damaged and is now empty, so the reminder fires again and replaces
  // the inbox item with the same id.
  expect(fireReminders(withinBounds(state), 10).fired).toHaveLength(1);
});
