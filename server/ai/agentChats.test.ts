/*
 * Puts, lists and deletes agent chats through a team server and checks which state wins, what is
 * dropped and what an encrypted workspace refuses. The tests but the last share one server, so
 * those that count chats empty the table first.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { SharedRoom } from "../frame/sharedRoom.ts";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

const put = (id: string, updated: number, title: string, person: "member" | "viewer" = "member") =>
  server.ask(person, "PUT", `agent/chats/${id}`, { updated, data: { title, later: [1] } });
const list = async (person: "member" | "viewer" = "member") =>
  (await server.ask(person, "GET", "agent/chats")).body.chats;

test("the newest state of a chat wins, deleted or not, and is its person's alone", async () => {
  // Forty writes at once must all be kept, without one taking the place of another.
  await Promise.all(Array.from({ length: 40 }, (_, index) => put(`chat-${index}`, 1, "One of many")));
  expect(await list()).toHaveLength(40);
  server.context.db.exec("DELETE FROM agent_chats");

  await put("a", 20, "New");
  // An older state is answered like a success, but the list below still shows the newer one.
  expect((await put("a", 10, "Old")).status).toBe(200);
  expect(await list()).toEqual([
    { id: "a", updated: 20, deleted: false, data: { title: "New", later: [1] } },
  ]);
  expect(await list("viewer")).toEqual([]);

  await server.ask("member", "DELETE", "agent/chats/a");
  await server.ask("member", "DELETE", "agent/chats/never-seen");
  // The deletion carries the server's time, far beyond 30, so this late write changes nothing.
  await put("a", 30, "From a device that was away");
  const deleted = await list();
  expect(deleted.map(({ id }: { id: string }) => id).sort()).toEqual(["a", "never-seen"]);
  for (const chat of deleted)
    expect(chat).toEqual({ id: chat.id, updated: expect.any(Number), deleted: true });
  // Newer than the deletion, so the chat comes back.
  await put("a", Date.now() + 1000, "Written on");
  expect((await list()).find(({ id }: { id: string }) => id === "a")).toMatchObject({
    deleted: false,
    data: { title: "Written on" },
  });
  // The encoded slash makes the id `a/b`, which the pattern for ids refuses.
  expect((await put("a%2Fb", 1, "x")).status).toBe(400);
});

test("the oldest chats go, so that the list does not grow for ever", async () => {
  server.context.db.exec("DELETE FROM agent_chats");
  // Chats 0 to 101 are written, each with its number as its time. The newest 100 stay, so chat-0
  // and chat-1 go.
  await Promise.all(Array.from({ length: 102 }, (_, index) => put(`chat-${index}`, index, "One of many")));
  const kept = await list();
  expect([kept.length, kept[0].id, kept.at(-1).id]).toEqual([100, "chat-101", "chat-2"]);
});

test("a list that would be too long leaves out the oldest chats", async () => {
  const { db, memory } = server.context;
  db.exec("DELETE FROM agent_chats");
  const keep = db.prepare(
    `INSERT INTO agent_chats VALUES ('usr_member', 'team_test', ?, ?, '"' || hex(zeroblob(2000000)) || '"', 4000002)`,
  );
  // Each text has 4,000,000 hex digits and two quotes. After 16 of them the list has 64,000,032
  // bytes, still below the limit of 67,108,864, so a 17th is added; then it stops.
  for (let number = 0; number < 20; number++) keep.run(`chat-${number}`, number);
  // The 17 texts make 68,000,034 bytes, which fits into 72,000,000 if they are held once, but not
  // twice.
  server.context.memory = new SharedRoom({ one: 72_000_000, all: 100_000_000 }, "busy");
  const chats = await list();
  expect([chats[0].id, chats.length]).toEqual(["chat-19", 17]);
  // The context is shared with the tests that follow.
  server.context.memory = memory;
});

test("a start adds up what chats take without reading them", () => {
  const sums = "EXPLAIN QUERY PLAN SELECT user, sum(size) FROM agent_chats GROUP BY user";
  // Such an index holds both user and size, so SQLite need not touch the rows with their long
  // texts.
  expect(JSON.stringify(server.context.db.prepare(sums).all())).toContain("COVERING INDEX");
});

test("chats of encrypted workspaces never get here", async () => {
  const sealed = await startTeamServer({ encrypted: true });
  const answer = await sealed.ask("owner", "PUT", "agent/chats/a", { updated: 1, data: {} });
  expect([answer.status, answer.body.code]).toEqual([409, "encrypted_chats"]);
  // Reading is no error there: the list is just empty.
  expect((await sealed.ask("owner", "GET", "agent/chats")).body).toEqual({ chats: [] });
  await sealed.stop();
});
