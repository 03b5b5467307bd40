/*
 * Checks how an account moves to a new e-mail address: the request mails a link to the new
 * address, and the account changes only when its own person opens that link. The tests share one
 * server, reset before each, and mostly follow the same path of signing in, asking, reading the
 * link from the mail and opening it. They vary who opens the link and what happens in between. The
 * last one starts a server that sends no mails, where the change needs no link.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestServer, type TestClient, type TestServer } from "../testing/serverFixture.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
beforeEach(() => server.reset());
afterAll(() => server.close());

const own = "member@seed.test";
const wanted = "elsewhere@example.org";
const password = "ruvel-test-1";

const ask = (device: TestClient, email = wanted) => device.post("/api/auth/email", { email, password });
/**
 * Reads the newest mail to the address. Without a mail or link, the empty address makes `new URL`
 * throw, so the test stops here and not at a later, less telling check.
 */
const linkTo = async (email: string) =>
  new URL((await server.mailsTo(email)).at(-1)?.links[0] ?? "").searchParams.get("verify");
/**
 * Gives the error code if there is one, else the status, so that a single comparison covers both
 * outcomes.
 */
const open = async (device: TestClient, token: string | null) => {
  const { status, body } = await device.post("/api/auth/verify", { token });
  return body.code ?? status;
};
const userOf = async (device: TestClient) => (await device.get("/api/auth/me")).body.user;

test("a confirmed account keeps its address until its own person opens the link", async () => {
  const device = await server.signIn(own);
  expect((await ask(device)).status).toBe(200);
  expect(await userOf(device)).toMatchObject({ email: own, emailVerified: true });
  expect((await server.mailsTo(own)).at(-1)?.subject).toBe("Another email address was asked for");

  // Whoever owns a mistyped address gets neither a password nor the account by the link.
  await server.nobody.post("/api/auth/forgot", { email: wanted });
  // The single link is the one that confirms the move; the request for a password added none,
  // because no account has this address yet.
  expect((await server.mailsTo(wanted)).flatMap(({ links }) => links)).toHaveLength(1);
  const token = await linkTo(wanted);
  expect(await open(server.nobody, token)).toBe("not_your_link");
  // Being signed in is not enough: it must be the account that asked. The refused tries do not use
  // the link up either, as it still works below.
  expect(await open(await server.signIn("viewer@seed.test"), token)).toBe("not_your_link");
  expect(await userOf(device)).toMatchObject({ email: own });

  await server.nobody.post("/api/auth/forgot", { email: own });
  const reset = new URL((await server.mailsTo(own)).at(-1)?.links[0] ?? "").searchParams.get("reset");
  // The calls run in order. The first moves the account; the second, without a session, then
  // succeeds too, so opening a link again after it has worked does no harm.
  expect([await open(device, token), await open(server.nobody, token)]).toEqual([200, 200]);
  expect(await userOf(device)).toMatchObject({ email: wanted, emailVerified: true });
  // This link was mailed to the old address before the move. If it still worked, whoever reads the
  // old inbox could take over the moved account.
  const late = await server.nobody.post("/api/auth/reset", { token: reset, password: "from the old inbox" });
  expect(late.body.code).toBe("link_expired");
  await server.signIn(wanted);
});

// Asking for an address does not reserve it. Whoever signs up with it first keeps it, and the
// waiting link then fails without changing the account that asked.
test("until then the new address is free for others", async () => {
  const device = await server.signIn(own);
  await ask(device);
  const token = await linkTo(wanted);
  const person = { name: "Owner", email: wanted, password: "of the address" };
  expect((await server.nobody.post("/api/auth/signup", person)).status).toBe(200);
  expect(await open(device, token)).toBe("email_taken");
  expect(await userOf(device)).toMatchObject({ email: own });
});

// In each case the link was valid until then. This way a move that somebody else began does not
// outlive a new password, and only the latest address asked for can be confirmed.
test.each(["set", "reset", "asked for once more"])(
  "a link ends when a password or address is %s",
  async (by) => {
    const device = await server.signIn(own);
    await ask(device);
    const token = await linkTo(wanted);
    if (by === "set") {
      await device.post("/api/auth/password", { currentPassword: password, newPassword: "another one" });
    } else if (by === "reset") {
      await server.nobody.post("/api/auth/forgot", { email: own });
      const link = new URL((await server.mailsTo(own)).at(-1)?.links[0] ?? "");
      const body = { token: link.searchParams.get("reset"), password: "another one" };
      expect((await server.nobody.post("/api/auth/reset", body)).status).toBe(200);
    } else await ask(device, "third@example.org");
    expect(await open(device, token)).toBe("link_expired");
  },
);

test("pages that were shared with the address before come along", async () => {
  const { db } = server.context;
  const team = (await server.signIn(own)).account.teams[0]?.id ?? "";
  const guest = await server.signIn("guest@seed.test");
  const invite = db.prepare(
    "INSERT INTO page_people (team, page, email, role, added_at) VALUES (?, ?, ?, ?, 1)",
  );
  // Both pages are shared with the old and the new address, so the move has to merge two entries
  // for each. On "one" the old address has the stronger role, on "two" the new one; each time the
  // stronger role is kept and a single row remains.
  invite.run(team, "one", "guest@seed.test", "edit");
  invite.run(team, "two", "guest@seed.test", "view");
  invite.run(team, "one", wanted, "view");
  invite.run(team, "two", wanted, "comment");
  await ask(guest);
  expect(await open(guest, await linkTo(wanted))).toBe(200);
  expect(db.prepare("SELECT page, email, role FROM page_people ORDER BY page").all()).toEqual([
    { page: "one", email: wanted, role: "edit" },
    { page: "two", email: wanted, role: "comment" },
  ]);
});

test("without mails an address changes at once", async () => {
  // The mail setting is given when a server starts, so this test needs its own and closes it
  // itself.
  const quiet = await startTestServer({ mail: "" });
  const device = await quiet.signIn(own);
  expect((await ask(device)).status).toBe(200);
  // The address counts as confirmed although no link was opened, as there is no mail that could
  // bring one.
  expect(await userOf(device)).toMatchObject({ email: wanted, emailVerified: true });
  await quiet.close();
});
