/*
 * Runs the real notification service in a browser page, with a scripted server, a phone kept in
 * memory and a spied desktop bridge around it. Tests start the service through `start`, hand it
 * pages, server items or events, and then read `notifications()` for the inbox, `notify` or
 * `phone.shown` for what was announced, and `api.posts` for what the server accepted. The inbox
 * lives in a module variable and in localStorage, so the hooks stop the service and empty the
 * storage between tests. A second `start` within a test acts as a restart: memory is rebuilt, the
 * storage stays.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { ServerNotification } from "../../api/contract/records.ts";
import { createPageRecord } from "../../model/constructors.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { setNamedPeople } from "../../model/people.ts";
import type { DesktopNotice } from "../../platform/desktopBridge.ts";
import { type MemoryPhone, memoryPhone } from "../../platform/memoryPhone.ts";
import type { NotificationItem } from "./centreState.ts";
import { markNotificationsRead } from "./inbox.ts";
import { startNotificationService } from "./notificationService.ts";
import { notificationText } from "./notificationTexts.ts";
import {
  attachNotificationWorkspace,
  openNotification,
  updateNotificationPages,
} from "./openNotification.ts";
import { queueMentionNotification, sendNotificationOutbox } from "./outbox.ts";
import { scheduleDeviceReminders } from "./reminders/deviceReminders.ts";
import {
  fireDueReminders,
  keepRemindersOf,
  refreshReminders,
  setAddonReminders,
} from "./reminders/reminderService.ts";
import { fetchServerNotifications } from "./serverNotifications.ts";
import { notifications } from "./shownNotifications.ts";

/**
 * An unread mention by Bob in `team_1`; `rest` overrides single fields, as in `{ readAt: 5 }` for
 * one that was read. The team matters: tests attach a workspace of the same id to let the item
 * open.
 */
const mention = (id: string, rest: Partial<ServerNotification> = {}): ServerNotification => ({
  id,
  kind: "mention",
  teamId: "team_1",
  teamName: "Work",
  actorId: "bob",
  actorName: "Bob",
  pageId: "p1",
  blockId: "b1",
  rowId: null,
  createdAt: 1000,
  readAt: null,
  ...rest,
});

/** A server that lists notifications and takes requests until it is told to refuse them. */
function fakeServer(listed: ServerNotification[] = []) {
  // Holds accepted requests only: `post` throws before it records anything while `failure` is set.
  const posts: [string, unknown][] = [];
  const server = {
    token: "t" as string | null,
    posts,
    listed,
    failure: null as ApiError | null,
    delivers: false,
    // Reads `listed` at the time of the call, so a test can change what a running service gets
    // next.
    get: async () => ({ notifications: server.listed }),
    post: async (path: string, body?: unknown) => {
      if (server.failure) throw server.failure;
      posts.push([path, body]);
      return { delivers: server.delivers };
    },
  };
  return server;
}

let stop: (() => void) | undefined;
const notify = vi.fn(async (_notice: DesktopNotice) => true);
const switchTo = vi.fn((_id: string) => true);
/**
 * Stops the former service first, because there is one inbox for the whole module. Passing the
 * same `api` again keeps the server's list and its recorded posts across the restart.
 */
const start = (api = fakeServer(), workspaceIds?: string[]) => {
  stop?.();
  stop = startNotificationService("ann", api, switchTo, workspaceIds);
  return api;
};
const shownTitles = () => notify.mock.calls.map(([notice]) => notice.title);

// The storage must be empty before a test calls `start`, which reads the remembered state from it.
// Clearing the mocks forgets their calls, while `notify` and `switchTo` go on answering true.
beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  window.norvi = { notify };
});
// Stops the service while the bridges still exist, then forgets `stop`, so that the next `start`
// doesn't stop the same service twice.
afterEach(() => {
  stop?.();
  stop = undefined;
  window.norvi = undefined;
  window.norviPhone = undefined;
  localStorage.clear();
});

/**
 * Puts each text into a paragraph of its own on one page called "Plan", and answers a page map
 * with that page under its id.
 */
const pagesWith = (...texts: string[]) => {
  const page = createPageRecord(
    "Plan",
    "",
    null,
    texts.map((text) => createBlock("paragraph", text)),
  );
  return { [page.id]: page };
};

test("ten reminders that come due together all reach the inbox, the three latest are announced", () => {
  start();
  // The days 0 to 9 give the dates 2020-01-10 to 2020-01-19, all past, so every reminder is due at
  // the first refresh.
  const texts = Array.from({ length: 10 }, (_, day) => `Day ${day} @[date:2020-01-1${day}|r=0]`);
  refreshReminders("personal", pagesWith(...texts), "ann");
  expect(notifications()).toHaveLength(10);
  expect(notify.mock.calls.map(([notice]) => notice.body)).toEqual(
    [9, 8, 7].map((day) => `Day ${day} — Plan`),
  );
  // After a restart the ten items come back from the storage, and the count of three announcements
  // must not grow.
  start();
  expect(notifications()).toHaveLength(10);
  expect(notify).toHaveBeenCalledTimes(3);
});

test("a template reminds of nothing, and a copy says nothing again", () => {
  start();
  const read = (pages: PageMap) => refreshReminders("personal", pages, "ann");
  // Two pages with the same words and date but separate ids, as when a page is duplicated.
  const [told, copy] = [1, 2].map(() => pagesWith("Call Nora @[date:2020-01-10|r=0]"));
  read({ ...told });
  read({ ...told, ...copy });
  const [template] = Object.values(pagesWith("Call Adam @[date:2020-01-11|r=0]"));
  // The template has words and a date of its own, so it is the template mark that keeps it silent,
  // not its likeness to a reminder already told.
  if (template) read({ ...told, ...copy, [template.id]: { ...template, template: true } });
  expect(notifications()).toMatchObject([{ snippet: "Call Nora" }]);
  // The same words with another date, the 12th instead of the 10th, are a new reminder: the inbox
  // grows from one item to two.
  read({ ...told, ...copy, ...pagesWith("Call Nora @[date:2020-01-12|r=0]") });
  expect(notifications()).toHaveLength(2);
});

test("a new device is silent about what others told long ago", () => {
  start();
  const [page] = Object.values(pagesWith("Long ago @[date:2020-01-10|r=0]"));
  if (!page) return;
  // The page was last changed two days ago, so its old reminder is left out. The page below
  // carries the same date but is made just now, and its reminder does arrive.
  refreshReminders("personal", { [page.id]: { ...page, updatedAt: Date.now() - 2 * 86_400_000 } }, "ann");
  expect(notifications()).toEqual([]);
  refreshReminders("personal", pagesWith("Written now @[date:2020-01-10|r=0]"), "ann");
  expect(notifications()).toMatchObject([{ snippet: "Written now" }]);
});

test("a workspace that the person left reminds of nothing more, and what it said leads nowhere", () => {
  start();
  // Next year keeps the second reminder in the future, so at first only "Told" fires.
  const nextYear = new Date().getFullYear() + 1;
  const texts = ["Told @[date:2020-01-10|r=0]", `Later @[date:${nextYear}-01-10|r=0]`];
  refreshReminders("team_1", pagesWith(...texts), "ann");
  keepRemindersOf(["personal"]);
  // Pretends that it is 1 February of next year, past the 10 January of "Later", which would fire
  // now if `team_1` still counted.
  fireDueReminders(new Date(nextYear, 1).getTime());
  expect(notifications()).toMatchObject([{ snippet: "Told" }]);
  refreshReminders("team_1", pagesWith(...texts), "ann");
  // The same again through a restart: here the workspace list given to `start` has to keep
  // `team_1` out, instead of a direct call.
  start(fakeServer(), ["personal"]);
  fireDueReminders(new Date(nextYear, 1).getTime());
  expect(notifications()).toHaveLength(1);

  // With fake timers, an opening that was merely put off would run at `runOnlyPendingTimers`,
  // before the check that nothing opened.
  vi.useFakeTimers();
  const open = vi.fn();
  // Answers that the person isn't in the workspace. The item must then not wait for it, even
  // though `team_1` is attached right afterwards.
  switchTo.mockReturnValueOnce(false);
  openNotification(notifications()[0]?.id ?? "");
  attachNotificationWorkspace("team_1", "team_1", {}, open);
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
  expect(switchTo).toHaveBeenCalledWith("team_1", expect.anything());
  expect(open).not.toHaveBeenCalled();
});

test("reminders of add-ons fire under their own heading", () => {
  start();
  const entry = {
    key: "study:cards",
    due: 5,
    snippet: "12 cards",
    pageTitle: "Deck",
    place: "Deck of the week",
    title: "Time to study",
    pageId: "notes",
  };
  // A `due` of 5 is five milliseconds after the epoch, long past, so the entry fires at once. Its
  // `title` replaces the usual heading, and its `place` wins over `pageTitle` in the body.
  setAddonReminders("personal", "study", [entry]);
  // The page gets the id "notes" because the entry points to it by that `pageId`.
  refreshReminders("personal", { notes: { ...createPageRecord("Notes", "", null, []), id: "notes" } }, "ann");
  expect(shownTitles()).toEqual(["Time to study"]);
  expect(notificationText(notifications()[0] as NotificationItem).body).toBe("12 cards — Deck of the week");
  // Takes the entry back, since the hooks clear the storage but not what an add-on has set.
  setAddonReminders("personal", "study", []);
});

describe("items of the server", () => {
  test("are announced once, three at most, and never again after a restart", async () => {
    const api = start(fakeServer([1, 2, 3, 4].map((id) => mention(`n${id}`))));
    // `start` doesn't wait for the server's list, so the test polls until the items have arrived.
    await expect.poll(() => notifications().length).toBe(4);
    expect(shownTitles()).toEqual(Array(3).fill("Bob mentioned you"));
    start(api);
    // A new inbox begins without server items, so four of them prove that the list was fetched
    // again before the announcements are counted.
    await expect.poll(() => notifications().length).toBe(4);
    expect(notify).toHaveBeenCalledTimes(3);
  });

  test("stay read when a list that was asked for earlier arrives late", async () => {
    const api = start(fakeServer([mention("n1")]));
    await expect.poll(() => notifications().length).toBe(1);
    let answer = () => {};
    const late = new Promise<void>((resolve) => {
      answer = resolve;
    });
    const list = api.get;
    // Takes the list at the time of the request, with `n1` unread, but hands it over only once
    // `answer` is called.
    api.get = async () => {
      const { listed } = api;
      await late;
      return { notifications: listed };
    };
    const fetching = fetchServerNotifications();
    await Promise.resolve();
    // From here the server knows `n1` as read. The order matters: marking happens while the old
    // request is still open, and the normal `get` is back before that request ends, so asking
    // again yields the new list.
    api.listed = [mention("n1", { readAt: 5 })];
    markNotificationsRead(["n1"]);
    api.get = list;
    answer();
    await fetching;
    expect(notifications()).toMatchObject([{ id: "n1", read: true }]);
  });

  test("marking everything read tells the server even when it listed nothing", () => {
    const api = start();
    // Runs before the first list has arrived, so no id is known here. "all" is sent regardless,
    // and the fake server records it within the call, which is why nothing is awaited.
    markNotificationsRead("all");
    expect(api.posts).toEqual([["/api/notifications/read", { all: true, unread: false }]]);
  });
});

describe("mentions of others", () => {
  const request = { kind: "mention" as const, userIds: ["ann", "bob"], pageId: "p1", key: "k" };
  const attach = (teamId: string | null) => attachNotificationWorkspace("team_1", teamId, {}, () => {});

  test("go to the other members only, and nowhere outside a team workspace", async () => {
    const api = start();
    // Of the four requests queued in this test only the last may go out: the first has no team,
    // the second meets an empty list of named people, and the third names nobody but the signed-in
    // person.
    const detach = attach(null);
    queueMentionNotification(request);
    detach();
    attach("team_1");
    setNamedPeople([]);
    queueMentionNotification({ ...request, key: "on a page of another workspace" });
    setNamedPeople(null);
    queueMentionNotification({ ...request, userIds: ["ann"] });
    // Names ann and bob; ann is signed in, so the request leaves with bob alone.
    queueMentionNotification(request);
    await expect.poll(() => api.posts.length).toBe(1);
    expect(api.posts).toEqual([["/api/teams/team_1/notifications", { ...request, userIds: ["bob"] }]]);
  });

  test("wait for second thoughts, unless the person leaves", async () => {
    vi.useFakeTimers();
    try {
      const api = start();
      const [page] = Object.values(pagesWith("Ask @[user:bob.first|Bob] and @[user:bob.second|Bob]"));
      if (!page) return;
      attachNotificationWorkspace("team_1", "team_1", { [page.id]: page }, () => {});
      // The end of the key is the same mark that the mention carries in the page text, `first` or
      // `second`, which ties a waiting request to its mention.
      const mentionBob = (nonce: string) =>
        queueMentionNotification({ ...request, pageId: page.id, key: `mention:b:${nonce}` });
      mentionBob("first");
      mentionBob("second");
      // Keeps the page's id but swaps its blocks for text without the second mention, as if the
      // person had deleted it.
      const [undone] = Object.values(pagesWith("Ask @[user:bob.first|Bob] and"));
      updateNotificationPages("team_1", { [page.id]: { ...page, blocks: undone?.blocks ?? [] } });
      // Nothing has left after 4 seconds; after 6 the remaining mention has. Both lie below the
      // service's intervals of 20 and 60 seconds, so its regular exchange isn't what sends it.
      await vi.advanceTimersByTimeAsync(4000);
      expect(api.posts).toEqual([]);
      await vi.advanceTimersByTimeAsync(2000);
      expect(api.posts).toMatchObject([[expect.anything(), { userIds: ["bob"], key: "mention:b:first" }]]);

      // Queued anew and sent without the wait, because the page turns hidden and may not come
      // back. Advancing by 0 only lets the pending promises run.
      mentionBob("first");
      vi.spyOn(document, "visibilityState", "get").mockReturnValue("hidden");
      document.dispatchEvent(new Event("visibilitychange"));
      await vi.advanceTimersByTimeAsync(0);
      expect(api.posts).toHaveLength(2);
    } finally {
      // Stands in `finally` so that a failed check leaves neither the hidden page nor the fake
      // clock to later tests.
      vi.restoreAllMocks();
      vi.useRealTimers();
    }
  });

  // The last value is the number of posts that arrive once the server recovers: 1 where the
  // failure may pass, 0 where the server refused the request itself.
  test.each([
    ["unreachable", unreachable(), 1],
    ["behind a proxy that lost it", new ApiError(503, "", "error"), 1],
    ["busy", new ApiError(429, "", "slow_down"), 1],
    ["refusing it", new ApiError(403, "", "view_only"), 0],
  ])("after a restart, with the server %s, %s wait", async (_name, failure, waiting) => {
    const api = start();
    attach("team_1");
    api.failure = failure;
    queueMentionNotification(request);
    // Gives the first attempt time to fail before the server recovers.
    await new Promise((resolve) => setTimeout(resolve));
    api.failure = null;
    start(api);
    // Awaited because a poll for 0 posts would succeed before anything had been tried.
    await sendNotificationOutbox();
    await expect.poll(() => api.posts.length).toBe(waiting);
  });
});

test("an item of another workspace opens after that workspace did", async () => {
  start(fakeServer([mention("n1")]));
  await expect.poll(() => notifications().length).toBe(1);
  const open = vi.fn();
  // Another workspace is open at first, so opening `n1` can only ask for a switch. The item waits
  // until `team_1` is attached, then opens and counts as read.
  attachNotificationWorkspace("personal", null, {}, open);
  openNotification("n1");
  expect(switchTo).toHaveBeenCalledWith("team_1", expect.anything());
  expect(open).not.toHaveBeenCalled();
  attachNotificationWorkspace("team_1", "team_1", {}, open);
  await expect.poll(() => open.mock.calls.length).toBe(1);
  expect(notifications()[0]?.read).toBe(true);
});

test("two windows share what has fired", () => {
  start();
  const text = localStorage.getItem("norvi-notifications:ann");
  refreshReminders("personal", pagesWith("Past @[date:2020-01-10|r=0]"), "ann");
  // The state after the reminder fired and before it was read, as a second window would still hold
  // it.
  const other = localStorage.getItem("norvi-notifications:ann") ?? "";
  expect(other).not.toBe(text);
  markNotificationsRead("all");
  // The other window still held the older state, stored it, and this one goes on from there.
  localStorage.setItem("norvi-notifications:ann", other);
  // A browser doesn't send the storage event to the window that wrote the value, so the test sends
  // it by hand.
  window.dispatchEvent(new StorageEvent("storage", { key: "norvi-notifications:ann" }));
  expect(notifications()).toMatchObject([{ read: false }]);
  // The state taken over is unread again but still knows that the reminder fired, so there is no
  // second announcement.
  fireDueReminders();
  expect(notify).toHaveBeenCalledTimes(1);
});

describe("on a phone", () => {
  let phone: MemoryPhone;
  // Runs after the outer hook and removes the desktop bridge set there, leaving the phone as the
  // only place to announce.
  beforeEach(() => {
    window.norvi = undefined;
    phone = memoryPhone("android");
    window.norviPhone = phone;
  });
  // Holds a year, not a time: the one after the year it will be in an hour. The hour keeps the
  // date ahead even when the tests run across New Year.
  const inAnHour = new Date(Date.now() + 3_600_000).getFullYear() + 1;
  const future = `Later @[date:${inAnHour}-01-10|r=0]`;
  // Midnight local time on 10 January, as months count from 0; a reminder without a time of day is
  // due then.
  const fireAt = new Date(inAnHour, 0, 10).getTime();

  test("the system shows a reminder that it accepted, and the app is silent", async () => {
    start();
    refreshReminders("personal", pagesWith(future), "ann");
    await scheduleDeviceReminders();
    expect([...phone.scheduled.values()]).toMatchObject([
      { title: "Reminder", body: "Later — Plan", at: fireAt },
    ]);
    // The moment has come for the app too: the item enters the inbox, but the phone's system
    // already shows it, so the app adds nothing.
    fireDueReminders(fireAt);
    expect(notifications()).toHaveLength(1);
    expect(phone.shown).toEqual([]);
  });

  test("the app itself shows a reminder that could not be scheduled", async () => {
    start();
    await scheduleDeviceReminders();
    // Lines up several failures, so that a repeated attempt to schedule fails as well.
    for (let tries = 0; tries < 3; tries++) phone.fail("schedule", new Error("no alarms left"));
    refreshReminders("personal", pagesWith(future), "ann");
    await scheduleDeviceReminders();
    fireDueReminders(fireAt);
    await expect.poll(() => phone.shown.length).toBe(1);
  });

  test("turning reminders off takes the scheduled ones back", async () => {
    start();
    refreshReminders("personal", pagesWith(future), "ann");
    await scheduleDeviceReminders();
    // Only `reminder` is stored; reading the settings fills in the rest from the defaults, so the
    // other kinds stay on.
    localStorage.setItem("norvi.notifications", JSON.stringify({ kinds: { reminder: false } }));
    await scheduleDeviceReminders();
    expect(phone.scheduled.size).toBe(0);
  });

  test("a tapped push opens its item, and a server that delivers silences the app", async () => {
    // The phone is replaced before `start`, because the service begins listening for pushes there.
    phone = memoryPhone("ios");
    window.norviPhone = phone;
    const api = fakeServer();
    api.delivers = true;
    start(api);
    phone.emit("token", "device-1");
    await expect.poll(() => api.posts.length).toBe(1);
    expect(api.posts[0]).toEqual([
      "/api/push-tokens",
      { token: "device-1", platform: "ios", kinds: ["mention", "assign"] },
    ]);
    const open = vi.fn();
    attachNotificationWorkspace("team_1", "team_1", {}, open);
    // Listed only after the service's first fetch, so the tap names an item that the inbox doesn't
    // know yet and that has to be fetched before it can open.
    api.listed = [mention("n9")];
    phone.emit("pushTap", "n9");
    await expect.poll(() => open.mock.calls.length).toBe(1);
    expect(phone.shown).toEqual([]);
  });
});
