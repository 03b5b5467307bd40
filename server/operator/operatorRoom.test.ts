import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestServer, TestClient, type TestServer } from "../testing/serverFixture.ts";

const operatorToken = "the-token-of-who-runs-this-server";
let server: TestServer;
let operator: TestClient;
beforeAll(async () => {
  server = await startTestServer({ operatorToken });
  operator = new TestClient(server.url, operatorToken);
});
afterAll(() => server.close());

test("these addresses exist for the operator alone", async () => {
  const owner = await server.signIn("owner@seed.test");
  for (const client of [server.nobody, owner, new TestClient(server.url, "guessed")]) {
    expect((await client.get("/api/operator/tickets")).status).toBe(404);
  }
  const closed = await startTestServer();
  expect((await new TestClient(closed.url, operatorToken).get("/api/operator/tickets")).status).toBe(404);
  await closed.close();
});

test("an answered ticket reaches its person by mail and in the interface", async () => {
  const member = await server.signIn("member@seed.test");
  const { ticket } = (await member.post("/api/support", { kind: "bug", message: "It broke" })).body;
  const [listed] = (await operator.get("/api/operator/tickets")).body.tickets;
  expect(listed).toMatchObject({
    id: ticket.id,
    email: "member@seed.test",
    messages: [{ body: "It broke" }],
  });
  const reply = { operator: "Maya", message: "Mended.", solved: true };
  const path = `/api/operator/tickets/${ticket.id}/reply`;
  for (const _ of ["sent", "sent again"]) expect((await operator.post(path, reply)).status).toBe(200);
  const read = (await member.get(`/api/support/tickets/${ticket.id}`)).body.ticket;
  expect(read).toMatchObject({ status: "solved", messages: [{}, { author: "operator", operator: "Maya" }] });
  expect(read.messages).toHaveLength(2);
  const mails = await server.mailsTo("member@seed.test");
  expect(mails.map(({ text }) => text)).toEqual([expect.stringContaining("Mended.")]);
});

test("long tickets leave the list readable: those behind them come without their messages", async () => {
  const { db } = server.context;
  const ids = db
    .prepare<[], number>(
      `INSERT INTO tickets (user, kind, subject, status, app_version, created_at)
       SELECT id, 'bug', 'Long', 'open', '', 1 FROM users LIMIT 3 RETURNING id`,
    )
    .pluck()
    .all();
  const add = db.prepare(
    "INSERT INTO ticket_messages (id, ticket, author, body, created_at) VALUES (?, ?, 'customer', ?, 1)",
  );
  for (const id of ids) add.run(`msg_${id}`, id, "x".repeat(9 * 1024 * 1024));
  const { tickets } = (await operator.get("/api/operator/tickets")).body;
  const lengths = tickets.slice(0, 3).map(({ messages }: { messages: unknown[] }) => messages.length);
  expect(lengths).toEqual([1, 1, 0]);
  db.exec("DELETE FROM tickets WHERE subject = 'Long'");
});

test("a password link works without a mail, and a paused workspace takes no changes", async () => {
  const { link } = (await operator.post("/api/operator/reset-link", { email: "Admin@seed.test" })).body;
  const token = new URL(link).searchParams.get("reset");
  const password = "a-new-password";
  expect((await server.nobody.post("/api/auth/reset", { token, password })).status).toBe(200);
  const admin = await server.signIn("admin@seed.test", password);
  const id = admin.account.teams[0]?.id;
  const canWrite = async () => (await admin.get(`/api/teams/${id}`)).body.team.canWrite;
  await operator.post(`/api/operator/teams/${id}/freeze`, { frozen: true });
  expect(await canWrite()).toBe(false);
  await operator.post(`/api/operator/teams/${id}/freeze`, { frozen: false });
  expect(await canWrite()).toBe(true);
  expect((await operator.post("/api/operator/teams/team_none/freeze", { frozen: true })).status).toBe(404);
});

test("an account is deleted with what is its own, and not while others depend on it", async () => {
  const owner = await server.signIn("owner@seed.test");
  const shared = owner.account.teams[0]?.id;
  const refused = await operator.delete(`/api/operator/users/${owner.account.user.id}`);
  expect([refused.status, refused.body.code]).toEqual([409, "owns_teams"]);

  const member = await server.signIn("member@seed.test");
  const own = (await member.post("/api/teams", { name: "Mine", kind: "team" })).body.team.id;
  expect((await operator.delete(`/api/operator/users/${member.account.user.id}`)).status).toBe(200);
  expect((await member.get("/api/auth/me")).status).toBe(401);
  await expect(server.signIn("member@seed.test")).rejects.toThrow("wrong_credentials");
  const { members } = (await owner.get(`/api/teams/${shared}`)).body.team;
  expect(members.map(({ name }: { name: string }) => name)).not.toContain("Member");
  const isThere = server.context.db.prepare("SELECT 1 FROM teams WHERE id = ?").pluck();
  await expect.poll(() => isThere.get(own)).toBeUndefined();
});
