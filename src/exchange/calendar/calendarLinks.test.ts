import { afterEach, expect, test, vi } from "vitest";
import { createColumn, createDatabase, createRow } from "../../model/constructors.ts";
import type { Page } from "../../model/records.ts";
import type { CloudWorkspaceLink } from "../cloudWorkspace.ts";
import { refreshCalendarFeeds } from "./calendarLinks.ts";

afterEach(() => vi.unstubAllGlobals());

test("a calendar that is sent from the device loses its events behind the notes password, and while its database is away", async () => {
  const [name, day] = [createColumn("Name", "text"), createColumn("Day", "date")];
  const trips = createDatabase("Trips", [name, day], "calendar");
  createRow(trips, { [name.id]: "Petra", [day.id]: "2025-03-31" });
  // A refresh walks through the remembered feeds, so without this entry for the database nothing
  // would be sent.
  const entries = new Map([["norvi-calendar-feeds:t", `{"${trips.id}":{"pageId":"a","hash":""}}`]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
  });
  const sent: string[] = [];
  // push answers the new length, at least 1, so the expression goes on to the object whose url
  // sendFeed reads.
  const api = { post: async (_path: string, { ics }: { ics: string }) => sent.push(ics) && { url: "" } };
  const link = { teamId: "t", encrypted: true, api } as unknown as CloudWorkspaceLink;
  const page: Page = {
    id: "a",
    parentId: null,
    title: "",
    icon: "",
    blocks: [trips],
    createdAt: 1,
    updatedAt: 1,
  };

  await refreshCalendarFeeds(link, { a: page });
  await refreshCalendarFeeds(link, { a: { ...page, passwordLocked: true } });
  await refreshCalendarFeeds(link, { a: page });
  await refreshCalendarFeeds(link, {});
  // Unlocked, locked, unlocked, gone: each state changes the content hash, so none of the four
  // refreshes is skipped.
  const [full, empty] = [expect.stringContaining("Petra"), expect.not.stringMatching(/Petra|Trips/)];
  expect(sent).toEqual([full, empty, full, empty]);
});
