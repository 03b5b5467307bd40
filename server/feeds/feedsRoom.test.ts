/*
 * Runs calendar feeds against a real team server: people ask for an address over the API, pages
 * change through sync, and the address is then fetched as a calendar program would. The tests
 * follow what an address answers when its database moves, is locked or is deleted, when people
 * leave, when it is read often, and when the workspace is encrypted. They share `server` and
 * `versions`, so a test that stores pages starts a server and clears the versions first.
 */
import { afterEach, expect, test } from "vitest";
import { buildCalendarFeed } from "../../src/exchange/calendar/calendarFeed.ts";
import type { DatabaseBlock, Page } from "../../src/model/records.ts";
import { startTeamServer, type TeamServer, testPage, testTeamId } from "../sync/teamFixture.ts";

let server: TeamServer;
afterEach(() => server.stop());

const trips: DatabaseBlock = {
  id: "db",
  type: "database",
  title: "Trips",
  view: "calendar",
  columns: [
    { id: "name", name: "Name", type: "text" },
    { id: "when", name: "When", type: "date" },
  ],
  rows: [{ id: "r", cells: { name: "Petra", when: "2025-03-31" }, updatedAt: 1 }],
};

/**
 * The version each page got when it was last stored, sent as `baseVersion` with its next change. A
 * new server knows none of them, hence the clearing.
 */
const versions = new Map<string, number>();

/**
 * Replaces the whole page: fields that are not given fall back to those of `testPage`, not to what
 * was stored before.
 */
async function store(page: Partial<Page> & { id: string }): Promise<void> {
  const baseVersion = versions.get(page.id) ?? 0;
  const change = { kind: "page", id: page.id, baseVersion, page: { ...testPage(page.id), ...page } };
  const { body } = await server.ask("member", "POST", "sync", { changes: [change] });
  versions.set(page.id, body.results[0].version);
}

/**
 * Keeps only the path of the address, so that the request reaches the server of this test whatever
 * host the address names. No person is signed in for it.
 */
const read = async (url: string, headers = {}) => fetch(server.url + new URL(url).pathname, { headers });

test("a calendar follows its database to other pages, and hides with its page", async () => {
  server = await startTeamServer();
  versions.clear();
  await store({ id: "a", blocks: [trips] });
  const ask = () => server.ask("viewer", "POST", "calendar-feeds", { pageId: "a", blockId: "db" });
  const { url } = (await ask()).body;
  expect((await ask()).body.url).toBe(url);

  const first = await read(url);
  expect(await first.text()).toBe(buildCalendarFeed(trips));
  expect(first.headers.get("content-type")).toBe("text/calendar; charset=utf-8");
  const known = { "If-None-Match": first.headers.get("etag") ?? "" };
  expect((await read(url, known)).status).toBe(304);

  // The address outlives its database: it answers 404 while no page holds the block, and works
  // again once the block turns up on page b.
  await store({ id: "a", blocks: [] });
  expect((await read(url)).status).toBe(404);
  await store({ id: "b", parentId: "a", blocks: [trips] });
  expect(await (await read(url)).text()).toContain("SUMMARY:Petra");

  // Beside a table with more cells than a request may hold.
  const cells = Array(300_000).fill(0);
  // Here the database lies inside a row of another one, so it is found only by looking into the
  // blocks of rows.
  const box = { ...trips, id: "box", title: "Box", rows: [{ id: "inside", cells: {}, blocks: [trips] }] };
  await store({ id: "b", blocks: [box], cells } as never);
  expect(await (await read(url)).text()).toContain("SUMMARY:Petra");
  const locked = box.rows.map((row) => ({ ...row, passwordLocked: true }));
  await store({ id: "b", blocks: [{ ...box, rows: locked }] });
  expect(await (await read(url)).text()).not.toMatch(/Petra|Trips/);

  // Page b itself is open this time; the lock on its parent is enough to hide the calendar. The
  // answer stays a valid calendar, without the title or the rows.
  await store({ id: "b", parentId: "a", blocks: [trips] });
  await store({ id: "a", passwordLocked: true });
  const hidden = await (await read(url)).text();
  expect(hidden).toContain("BEGIN:VCALENDAR");
  expect(hidden).not.toMatch(/Petra|Trips/);

  expect((await server.ask("stranger", "DELETE", "calendar-feeds/db")).status).toBe(404);
  expect((await server.ask("viewer", "DELETE", "calendar-feeds/db")).status).toBe(200);
  expect((await read(url)).status).toBe(404);
  // Deleting ends an address for good: asking again for the same block gives a new one.
  expect((await ask()).body.url).not.toBe(url);
});

test("each person has an address of their own, which ends with their place in the workspace", async () => {
  server = await startTeamServer();
  versions.clear();
  await store({ id: "a", blocks: [trips] });
  const { db } = server.context;
  const urlOf = async (person: "admin" | "member" | "viewer") =>
    (await server.ask(person, "POST", "calendar-feeds", { pageId: "a", blockId: "db" })).body.url;
  const [admin, member, viewer] = [await urlOf("admin"), await urlOf("member"), await urlOf("viewer")];
  // An address without a person in its row. It stays when the viewer deletes theirs and when the
  // member is removed, and ends only with the deletion by the admin.
  db.prepare("INSERT INTO feed_addresses VALUES ('former', ?, 'db', NULL)").run(testTeamId);
  const former = `${server.url}/feeds/former.ics`;
  const states = () =>
    Promise.all([admin, member, viewer, former].map(async (url) => (await read(url)).status));

  expect(await states()).toEqual([200, 200, 200, 200]);
  expect((await server.ask("viewer", "GET", "calendar-feeds/db")).body.url).toBe(viewer);
  await server.ask("viewer", "DELETE", "calendar-feeds/db");
  expect(await states()).toEqual([200, 200, 404, 200]);
  await server.ask("owner", "DELETE", "members/usr_member");
  expect(await states()).toEqual([200, 404, 404, 200]);
  // The viewer's deletion took away one address; the admin's takes away all that are left, and the
  // feed itself with them.
  await server.ask("admin", "DELETE", "calendar-feeds/db");
  expect(await states()).toEqual([404, 404, 404, 404]);
  expect(db.prepare("SELECT count(*) FROM feeds").pluck().get()).toBe(0);
});

test("all calendars of a person together are read only so often", async () => {
  server = await startTeamServer();
  versions.clear();
  await store({ id: "a", blocks: [trips] });
  const urlOf = async (blockId: string) =>
    (await server.ask("viewer", "POST", "calendar-feeds", { pageId: "a", blockId })).body.url;
  const urls = [await urlOf("db"), await urlOf("gone")];
  // Two addresses read 30 times each make 60 reads that pass, and the next one is refused. The
  // address of a block that does not exist counts as well.
  for (let time = 0; time < 30; time++)
    for (const url of urls) expect((await read(url)).status).not.toBe(429);
  expect((await read(urls[0])).status).toBe(429);
});

test("for an encrypted workspace the calendar is what its owner sent last", async () => {
  server = await startTeamServer({ encrypted: true });
  const send = (ics?: string) =>
    server.ask("owner", "POST", "calendar-feeds", { pageId: "a", blockId: "db", ics });
  // The server cannot read these notes, so a request without the finished calendar text is
  // refused.
  expect((await send()).status).toBe(400);
  const { url } = (await send("BEGIN:VCALENDAR 1")).body;
  expect((await send("BEGIN:VCALENDAR 2")).body.url).toBe(url);
  expect(await (await read(url)).text()).toBe("BEGIN:VCALENDAR 2");

  // Another device locked the page, while the one that sends the calendar is away.
  const tell = (fate: string) =>
    server.ask("owner", "PUT", "/api/published-pages", { teamId: testTeamId, pages: { a: fate } });
  expect((await tell("closed")).body.pages).toEqual(["a"]);
  expect(await (await read(url)).text()).not.toContain("VCALENDAR 2");
  // Closing the page only hid the text: it is served again without being sent anew.
  await tell("open");
  expect(await (await read(url)).text()).toBe("BEGIN:VCALENDAR 2");

  // Only the latest text counts, and what it takes is given back with the calendar.
  const { copies } = server.context;
  copies.bounds.one = 2_000_000;
  const long = "x".repeat(900_000);
  // Four texts of 900,000 letters would come to 3,600,000, above the bound of 2,000,000; they pass
  // because each takes the place of the one before. Three times the length, 2,700,000, is too much
  // even alone.
  for (let time = 0; time < 4; time++) expect((await send(long)).status).toBe(200);
  expect((await send(long.repeat(3))).body.code).toBe("copies_full");
  const find = async () => (await server.ask("owner", "GET", "calendar-feeds/db")).body.url;
  expect(await find()).toBe(url);
  await server.ask("owner", "DELETE", "calendar-feeds/db");
  expect(await find()).toBe(null);
  // These 1,800,000 letters fit only because the deletion gave back the 900,000 stored before.
  expect((await send(long.repeat(2))).status).toBe(200);
});
