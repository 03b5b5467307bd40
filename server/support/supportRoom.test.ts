import { readdirSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTeamServer, type TeamServer } from "../sync/teamFixture.ts";
import { supportRoom } from "./supportRoom.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

test("a report becomes one ticket that only its author reads", async () => {
  const screenshot = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0xe0]).toString("base64")}`;
  const report = { kind: "bug", subject: "", message: "It broke", screenshot, appVersion: "1", teamId: null };
  const first = await server.ask("viewer", "POST", "/api/support", report);
  const repeated = await server.ask("viewer", "POST", "/api/support", report);
  const { id } = first.body.ticket;
  expect(id).toMatch(/^\d+$/);
  expect(repeated.body.ticket.id).toBe(id);
  expect(readdirSync(join(server.dataFolder, "support"))).toHaveLength(1);

  const path = `/api/support/tickets/${id}`;
  server.context.db.prepare("UPDATE tickets SET status = 'solved', solved_at = 1").run();
  for (const _ of ["sent", "sent again"])
    await server.ask("viewer", "POST", `${path}/reply`, { message: "Still" });
  expect((await server.ask("viewer", "GET", path)).body.ticket).toMatchObject({
    id,
    status: "open",
    messages: [
      { author: "customer", body: "It broke" },
      { author: "customer", body: "Still" },
    ],
  });
  expect((await server.ask("viewer", "GET", "/api/support/tickets")).body.tickets).toHaveLength(1);
  expect((await server.ask("owner", "GET", path)).status).toBe(404);
  expect((await server.ask("owner", "POST", `${path}/reply`, { message: "Mine" })).status).toBe(404);
});

test("a picture whose report never came to its end is deleted after a day", async () => {
  const folder = join(server.dataFolder, "support");
  const [kept] = readdirSync(folder);
  writeFileSync(join(folder, "stray.jpg"), "");
  for (const name of readdirSync(folder)) utimesSync(join(folder, name), 1, 1);
  await supportRoom.cleanUp?.(server.context);
  expect(readdirSync(folder)).toEqual([kept]);
});

test("whoever has shared all they can still writes to support and keeps their chats", async () => {
  const { copies } = server.context;
  copies.count("usr_member", copies.bounds.one);
  const report = { kind: "bug", message: "I cannot share any more" };
  expect((await server.ask("member", "POST", "/api/support", report)).status).toBe(200);
  expect((await server.ask("member", "PUT", "agent/chats/a", { updated: 1, data: {} })).status).toBe(200);
  copies.count("usr_member", -copies.bounds.one);
});

test("what somebody sends to support has a bound", async () => {
  const send = () =>
    server.ask("admin", "POST", "/api/support", { kind: "bug", message: `${Math.random()}` });
  const { ticket } = (await send()).body;
  server.context.db.prepare("UPDATE tickets SET size = 32 * 1024 * 1024 WHERE id = ?").run(ticket.id);
  const reply = await server.ask("admin", "POST", `/api/support/tickets/${ticket.id}/reply`, {
    message: "x",
  });
  expect([(await send()).body.code, reply.body.code]).toEqual(["copies_full", "copies_full"]);
  expect((await server.ask("admin", "GET", "/api/support/tickets")).body.tickets).toHaveLength(1);
});

test("the chat is off in the way that brings up the form", async () => {
  const answer = await server.ask("owner", "POST", "/api/support/chat", { messages: [] });
  expect([answer.status, answer.body.code]).toEqual([400, "support_chat_off"]);
});
