/*
 * Runs requests and event streams against one team server that all tests here share, from the
 * rights of each role to devices that stall or lose their membership midway. Plain requests go
 * through `server.ask`; `listen` opens a stream and collects its events for tests to wait on.
 * Because database and streams are shared, tests put back the rows they change or wait for their
 * streams to go, and their order matters: the member's sign-in is gone after the test that ends
 * it.
 */
import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { setImmediate } from "node:timers/promises";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Cursor } from "../../src/api/contract/records.ts";
import {
  startTeamServer,
  type TeamServer,
  type TestPerson,
  testPage,
  testRoles,
  testTeamId,
} from "./teamFixture.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

const push = { connectionId: null, changes: [] };
const notification = { kind: "mention", userIds: [], pageId: "a", key: "k" };

// Statuses stand in the order of `testRoles`. A stranger gets 404 even where a viewer gets 403,
// and a file that does not exist is 404 for all five.
test.each<[method: string, path: string, body: unknown, statuses: number[]]>([
  ["GET", "sync?since=0", undefined, [200, 200, 200, 200, 404]],
  ["POST", "sync", push, [200, 200, 200, 403, 404]],
  ["POST", "presence", { connectionId: "x", pageId: null }, [200, 200, 200, 200, 404]],
  ["POST", "cursor", { connectionId: "x", pageId: "a" }, [200, 200, 200, 200, 404]],
  ["GET", "storage", undefined, [200, 200, 200, 200, 404]],
  ["PUT", "attachments", "bytes", [200, 200, 200, 403, 404]],
  ["PUT", "files", "GIF89a", [200, 200, 200, 403, 404]],
  ["GET", `files/${"0".repeat(64)}`, undefined, [404, 404, 404, 404, 404]],
  ["POST", "notifications", notification, [200, 200, 200, 403, 404]],
  ["POST", "storage/cleanup", {}, [200, 200, 403, 403, 404]],
  ["GET", "integrations", undefined, [200, 200, 200, 200, 404]],
])("%s %s as owner, admin, member, viewer and stranger", async (method, path, body, statuses) => {
  const answers = await Promise.all(testRoles.map((role) => server.ask(role, method, path, body)));
  expect(answers.map(({ status }) => status)).toEqual(statuses);
  for (const { status, body } of answers) if (status >= 400) expect(body.error).toMatch(/^[A-Z].*\.$/);
});

test("a paused workspace takes nothing and says why", async () => {
  const { db } = server.context;
  db.prepare("UPDATE teams SET frozen = 1").run();
  const answer = await server.ask("owner", "POST", "sync", push);
  // Taken back before the expectation, so that a failure here does not leave the workspace paused
  // for the tests that follow.
  db.prepare("UPDATE teams SET frozen = 0").run();
  expect([answer.status, answer.body.code]).toEqual([403, "paused"]);
});

test.each([
  ["POST", "sync", "{broken", 400],
  ["POST", "sync", "[]", 400],
  ["POST", "sync", { changes: "all" }, 400],
  ["POST", "sync", { changes: [7] }, 400],
  ["GET", "sync?since=-1", undefined, 400],
  ["GET", "sync?form=0", undefined, 426],
  ["POST", "sync?form=0", push, 426],
  ["GET", "sync?since=1%20OR%201", undefined, 400],
  ["POST", "presence", { pageId: {} }, 400],
  ["POST", "notifications", { ...notification, kind: "spam" }, 400],
  ["POST", "/api/notifications/read", { ids: 5 }, 400],
  ["POST", "/api/onboarding/hacked", {}, 400],
  ["POST", "/api/support", { kind: "bug", message: " " }, 400],
  ["GET", "files/..%2f..%2fserver.key", undefined, 404],
  ["GET", "/api/teams/..%2f/sync", undefined, 404],
])("%s %s with %j answers one sentence and %i", async (method, path, body, status) => {
  const answer = await server.ask("owner", method, path, body);
  expect(answer.status).toBe(status);
  // The same sentence must stand in both `error` and `message`.
  expect(answer.body).toEqual({
    error: expect.stringMatching(/^[A-Z].*\.$/),
    code: expect.any(String),
    message: answer.body.error,
  });
});

test("a body above the limit is refused with a sentence that arrives", async () => {
  const answer = await server.ask("owner", "POST", "presence", "x".repeat(2 ** 20 + 1));
  expect([answer.status, answer.body.code]).toEqual([413, "too_large"]);
});

/** An open event stream whose events can be waited for. */
async function listen(person: TestPerson) {
  const hangUp = new AbortController();
  const answer = await fetch(server.addressOf("stream"), {
    headers: { Authorization: `Bearer ${server.tokens[person]}` },
    signal: hangUp.signal,
  });
  expect(answer.headers.get("content-type")).toBe("text/event-stream");
  expect(answer.headers.get("access-control-allow-origin")).toBe("*");
  const events: [name: string, data: unknown][] = [];
  let hasEnded = false;
  // Runs beside the test, without being awaited here, and fills `events` for as long as the stream
  // is open.
  const reading = (async () => {
    let text = "";
    for await (const bytes of answer.body ?? []) {
      text += Buffer.from(bytes).toString();
      // A chunk may hold several events or a piece of one. After "event: a\ndata: 1\n\nevent: b"
      // the first is noted and "event: b" stays in `text` until its blank line arrives.
      for (let end = text.indexOf("\n\n"); end >= 0; end = text.indexOf("\n\n")) {
        // Pings are comments without an event name; they match nothing and are dropped.
        const [, name, data] = text.slice(0, end).match(/^event: (.+)\ndata: (.+)$/) ?? [];
        if (name && data) events.push([name, JSON.parse(data)]);
        text = text.slice(end + 2);
      }
    }
  })()
    .catch(() => {})
    .finally(() => {
      // Reached by a hang-up from either side: the rejection that `abort` causes is swallowed
      // before, so awaiting `reading` does not throw.
      hasEnded = true;
    });
  // Looks at the newest event of that name again and again, including those that came before the
  // call. The matcher's result has to be awaited.
  const next = (name: string) =>
    expect.poll(() => events.findLast(([event]) => event === name)?.[1], { interval: 5 });
  await next("hello").toBeDefined();
  // The server writes "hello" before it announces presence, so it is the first event, and it
  // carries the id that later requests name as their connection.
  const [[, hello] = []] = events;
  const { connectionId } = hello as { connectionId: string };
  return { events, next, connectionId, reading, hasEnded: () => hasEnded, hangUp: () => hangUp.abort() };
}

test("streams tell the others about changes, pages, cursors and notifications", async () => {
  const owner = await listen("owner");
  const viewer = await listen("viewer");
  await owner.next("presence").toEqual({
    presence: [
      { userId: "usr_owner", name: "owner", pageIds: [] },
      { userId: "usr_viewer", name: "viewer", pageIds: [] },
    ],
  });

  const { connectionId } = owner;
  const changes = [{ kind: "page", id: "a", baseVersion: 0, page: testPage("a") }];
  const { body } = await server.ask("owner", "POST", "sync", { connectionId, changes });
  await viewer.next("changed").toEqual({ seq: body.seq });

  await server.ask("owner", "POST", "cursor", {
    connectionId,
    pageId: "a",
    blockId: "b".repeat(999),
    offset: 3,
  });
  // The block id of 999 letters arrives cut to 200, and places that were not sent arrive as null.
  await viewer.next("cursor").toEqual({
    userId: "usr_owner",
    pageId: "a",
    blockId: "b".repeat(200),
    offset: 3,
    rowId: null,
    colId: null,
    viewId: null,
    part: null,
  });

  // Nobody moves or speaks through somebody else's connection.
  owner.events.length = 0;
  // The owner's list was emptied in place, since the reader still pushes into that same array.
  // This request names the owner's connection with the viewer's token, so "stolen" must show up
  // for neither of them.
  await server.ask("viewer", "POST", "presence", { connectionId, pageId: "stolen" });
  await server.ask("viewer", "POST", "presence", { connectionId: viewer.connectionId, pageId: "a" });
  await owner.next("presence").toEqual({
    presence: [
      { userId: "usr_owner", name: "owner", pageIds: [] },
      { userId: "usr_viewer", name: "viewer", pageIds: ["a"] },
    ],
  });

  await server.ask("owner", "POST", "notifications", { ...notification, userIds: ["usr_viewer"] });
  await viewer.next("notification").toEqual({});
  // The notification went to the viewer alone; the owner has heard nothing but the presence since
  // the list was emptied.
  expect(owner.events.map(([name]) => name)).toEqual(["presence"]);

  viewer.hangUp();
  await expect.poll(() => server.context.streams.in(testTeamId).length).toBe(1);
  owner.hangUp();
});

test("everybody sees where each of the others went last, however many move at once", async () => {
  const people = ["owner", "member", "viewer"] as const;
  const devices = await Promise.all(people.map(listen));
  for (const block of ["a", "b", "c"]) {
    const moves = people.map((person, index) => {
      const { connectionId } = devices[index] ?? {};
      return server.ask(person, "POST", "cursor", {
        connectionId,
        pageId: "p",
        blockId: `${person} ${block}`,
      });
    });
    // Three people move at once, but the next block waits for all answers, so "c" is the last
    // place of each.
    await Promise.all(moves);
  }
  for (const [index, { events }] of devices.entries()) {
    // Later entries of a Map replace earlier ones, which leaves the last place of each person.
    // Places in between may be missing without failing the test.
    const seen = () =>
      new Map(events.flatMap(([name, data]) => (name === "cursor" ? [cursorOf(data as Cursor)] : [])));
    const others = people.filter((_, other) => other !== index).sort();
    // The owner's device must end with "member c" and "viewer c", and without a place of its own.
    await expect.poll(() => [...seen()].sort()).toEqual(others.map((one) => [`usr_${one}`, `${one} c`]));
  }
  for (const { hangUp } of devices) hangUp();
  await expect.poll(() => server.context.streams.in(testTeamId).length).toBe(0);
});
/**
 * May stand below its use, as test bodies run after the whole module has been evaluated.
 */
const cursorOf = ({ userId, blockId }: Cursor) => [userId, blockId] as const;

test("a stream ends with its sign-in", async () => {
  const member = await listen("member");
  const { db, streams } = server.context;
  const ended = db.prepare("DELETE FROM sessions WHERE user = 'usr_member' RETURNING id").get() as {
    id: string;
  };
  streams.endSessions([ended.id]);
  // Nobody hangs up on this side, so this resolves when the server closes the stream.
  await member.reading;
  expect(member.hasEnded()).toBe(true);
  const again = await server.ask("member", "GET", "stream");
  expect([again.status, again.body.code]).toEqual([401, "signed_out"]);
});

test("a device that takes no more is let go", async () => {
  const { streams } = server.context;
  const stalled = request(server.addressOf("stream"), {
    headers: { Authorization: `Bearer ${server.tokens.admin}` },
  });
  // An "error" event without a listener would be thrown when the server cuts the connection.
  stalled.on("error", () => {});
  stalled.end();
  // The answer begins and is never read.
  await once(stalled, "response");
  const isThere = () => streams.in(testTeamId).some(({ userId }) => userId === "usr_admin");
  expect(isThere()).toBe(true);
  const presence = [{ userId: "usr_admin", name: "x".repeat(100_000), pageIds: [] }];
  // Each event is about 100,000 letters and the backlog may hold 1,048,576 bytes, so some eleven
  // are enough once the network's own buffers are full. The limit of 1000 ends the loop if the
  // device is kept.
  for (let sent = 0; sent < 1000 && isThere(); sent++) {
    streams.send(testTeamId, "presence", { presence });
    // Lets sockets and their "close" listeners run; without a pause the connection could not leave
    // the list during the loop.
    await setImmediate();
  }
  expect(isThere()).toBe(false);
  stalled.destroy();
});

test.each<[person: TestPerson, method: string, path: string, body: object]>([
  [
    "admin",
    "POST",
    "sync",
    { changes: [{ kind: "page", id: "late", baseVersion: 0, page: testPage("late") }] },
  ],
  ["admin", "PUT", "attachments", {}],
  ["admin", "POST", "invites", { email: "friend@example.org", role: "member" }],
])("%s, removed while sending %s %s, changes nothing", async (person, method, path, body) => {
  const { db } = server.context;
  const state = () =>
    db
      .prepare(
        "SELECT (SELECT counter FROM teams), (SELECT count(*) FROM files), (SELECT count(*) FROM invites)",
      )
      .raw()
      .get();
  const before = state();
  const text = JSON.stringify(body);
  // The length counts letters, so these bodies have to be ASCII.
  const sending = request(server.addressOf(path), {
    method,
    headers: { Authorization: `Bearer ${server.tokens[person]}`, "Content-Length": text.length },
  });
  const answered = once(sending, "response");
  // The last letter is held back: of "{}" the server has "{" and must wait while the membership is
  // deleted.
  sending.write(text.slice(0, -1));
  const role = db.prepare("SELECT role FROM members WHERE user = ?").pluck().get(`usr_${person}`);
  // The rights were looked at when another request that came later has its answer.
  await server.ask(person, "GET", "storage");
  db.prepare("DELETE FROM members WHERE user = ?").run(`usr_${person}`);
  sending.end(text.slice(-1));
  const [answer] = (await answered) as [IncomingMessage];
  answer.resume();
  // Put back before the expectations, because the next case needs the same person as a member
  // again.
  db.prepare("INSERT INTO members (team, user, role, joined_at) VALUES (?, ?, ?, 1)").run(
    testTeamId,
    `usr_${person}`,
    role,
  );
  // The answer is the one a stranger gets, although the rights were there when the request began.
  expect(answer.statusCode).toBe(404);
  expect(state()).toEqual(before);
});
