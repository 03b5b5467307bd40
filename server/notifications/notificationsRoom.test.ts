import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { day, minute } from "../frame/clock.ts";
import { startTeamServer, type TeamServer, type TestPerson, testPage } from "../sync/teamFixture.ts";

/** A push gateway that knows one phone and has lost the others. */
const pushes: { authorization: string | undefined; body: unknown }[] = [];
const gateway = createServer(async (incoming, outgoing) => {
  const body = JSON.parse(await text(incoming)) as { token: string };
  pushes.push({ authorization: incoming.headers.authorization, body });
  outgoing.writeHead(body.token === "phone" ? 200 : 410).end();
});

let server: TeamServer;
beforeAll(async () => {
  gateway.listen(0, "127.0.0.1");
  await once(gateway, "listening");
  const url = `http://127.0.0.1:${(gateway.address() as AddressInfo).port}/push`;
  server = await startTeamServer({ push: { url, key: "gateway-key" } });
});
afterAll(async () => {
  await server.stop();
  gateway.close();
});
beforeEach(() => {
  server.context.db.prepare("DELETE FROM notifications").run();
});

const send = (body: object) =>
  server.ask("member", "POST", "notifications", {
    kind: "mention",
    userIds: ["usr_owner", "usr_owner", "usr_member", "usr_stranger", "usr_nobody"],
    pageId: "page_a",
    key: "mention:b:1",
    ...body,
  });
const inbox = async (person: TestPerson) =>
  (await server.ask(person, "GET", "/api/notifications")).body.notifications;

test("members are told once about one cause, nobody else is", async () => {
  await send({ blockId: "block_a", rowId: null });
  await send({ blockId: "block_a" });
  expect(await inbox("owner")).toEqual([
    {
      id: expect.stringMatching(/^ntf_/),
      kind: "mention",
      teamId: "team_test",
      teamName: "Seed",
      actorId: "usr_member",
      actorName: "member",
      pageId: "page_a",
      blockId: "block_a",
      rowId: null,
      createdAt: expect.any(Number),
      readAt: null,
    },
  ]);
  expect(await inbox("member")).toEqual([]);
  expect(await inbox("stranger")).toEqual([]);
});

test("guests are told of the page that they may open, as long as they may", async () => {
  const push = (page: object) =>
    server.ask("member", "POST", "sync", {
      changes: [{ kind: "page", id: "page_a", baseVersion: 0, page: { ...testPage("page_a"), ...page } }],
    });
  await push({});
  const people = "pages/page_a/people";
  await server.ask("member", "PUT", people, { email: "stranger@team.test", role: "view" });
  await send({});
  await send({ pageId: "page_b", key: "mention:c:1" });
  expect(await inbox("stranger")).toMatchObject([{ pageId: "page_a", actorName: "member" }]);
  await server.ask("member", "DELETE", `${people}/stranger%40team.test`);
  await send({ key: "mention:d:1" });
  expect(await inbox("stranger")).toEqual([]);
});

test("assigning someone again after ten minutes is news once they read the first", async () => {
  const { clock } = server.context;
  await send({ kind: "assign" });
  clock.set(clock.now() + 11 * minute);
  await send({ kind: "assign" });
  expect(await inbox("owner")).toHaveLength(1);
  await server.ask("owner", "POST", "/api/notifications/read", { all: true, unread: false });
  await send({ kind: "assign" });
  expect((await inbox("owner")).map(({ readAt }: { readAt: number | null }) => readAt === null)).toEqual([
    true,
    false,
  ]);
});

test("people mark their own notifications, and lose those of workspaces they left", async () => {
  await send({ userIds: ["usr_owner", "usr_viewer"] });
  const [{ id }] = await inbox("owner");
  const readAt = async () => (await inbox("owner"))[0].readAt;
  await server.ask("viewer", "POST", "/api/notifications/read", { ids: [id], unread: false });
  expect(await readAt()).toBe(null);
  await server.ask("owner", "POST", "/api/notifications/read", { ids: [id], unread: false });
  expect(await readAt()).toEqual(expect.any(Number));
  await server.ask("owner", "POST", "/api/notifications/read", { all: true, unread: true });
  expect(await readAt()).toBe(null);

  const { db } = server.context;
  db.prepare("DELETE FROM members WHERE user = 'usr_viewer'").run();
  expect(await inbox("viewer")).toEqual([]);
  db.prepare("INSERT INTO members VALUES ('team_test', 'usr_viewer', 'viewer', 3)").run();
});

test("phones get what their owner wants to see, without a word of the page", async () => {
  const register = (token: string, kinds: string[]) =>
    server.ask("owner", "POST", "/api/push-tokens", { token, platform: "ios", kinds });
  expect((await register("phone", ["mention"])).body).toEqual({ delivers: true });
  await register("lost", ["mention"]);
  await register("quiet", ["assign"]);
  await send({});
  await expect.poll(() => pushes.length).toBe(2);
  const [{ id }] = await inbox("owner");
  expect(pushes).toContainEqual({
    authorization: "Bearer gateway-key",
    body: { token: "phone", platform: "ios", title: "member mentioned you", body: "Seed", data: { id } },
  });
  const tokens = server.context.db.prepare("SELECT token FROM push_tokens ORDER BY token").pluck();
  await expect.poll(() => tokens.all()).toEqual(["phone", "quiet"]);
});

test("somebody with countless phones is told on the latest ones", async () => {
  const register = (token: string) =>
    server.ask("admin", "POST", "/api/push-tokens", { token, platform: "ios", kinds: [] });
  for (let number = 0; number < 25; number++) await register(`phone${number}`);
  const tokens = server.context.db
    .prepare("SELECT token FROM push_tokens WHERE user = 'usr_admin' ORDER BY rowid")
    .pluck()
    .all();
  expect([tokens.length, tokens[0]]).toEqual([20, "phone5"]);
});

test("what was read long ago is forgotten", async () => {
  const { clock, jobs } = server.context;
  await send({ key: "old" });
  await server.ask("owner", "POST", "/api/notifications/read", { all: true, unread: false });
  await send({ key: "unread" });
  clock.set(clock.now() + 91 * day);
  await jobs.runDue();
  expect(await inbox("owner")).toHaveLength(1);
});
