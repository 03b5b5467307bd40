/*
 * Plays out what happens when an account bears an address that somebody else owns, and the owner
 * then comes by a mailed link or by Google. The tests talk over HTTP to a real test server, whose
 * Google is a fake upstream, and read links out of the mails it sent. Both ways in are kept in one
 * table, so the same expectations run for each. Server and upstream are shared by the tests, and
 * the server is reset before each of them.
 */
import { createHash } from "node:crypto";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { startTestServer, TestClient, type TestServer } from "../testing/serverFixture.ts";
import { isHashedSecret } from "./passwords.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let server: TestServer;
// The upstream starts first because the server's settings need its URL as issuer.
beforeAll(async () => {
  upstream = await startFakeUpstream();
  server = await startTestServer({
    google: { id: "ruvel", secret: "hush", issuer: `${upstream.url}/google` },
  });
});
beforeEach(() => server.reset());
afterAll(async () => {
  await server.close();
  await upstream.close();
});

const address = "salma@example.org";
const ownPassword = "only Salma knows it";
const lock = {
  password: "1".repeat(64),
  newBackupCode: "2".repeat(64),
  vault: { v: 1, iterations: 1, salt: "s", sealed: "s", backupSalt: "b", backupSealed: "b" },
};

/**
 * Every account made here has the password "a stranger's", which later tests use to sign in or to
 * change it.
 */
async function signUp(email: string): Promise<TestClient> {
  const person = { name: "Somebody", email, password: "a stranger's" };
  return new TestClient(server.url, (await server.nobody.post("/api/auth/signup", person)).body.token);
}

/**
 * Takes the last link that carries the key, so of several mails the one listed last counts.
 */
async function mailedToken(email: string, key: "verify" | "reset"): Promise<string> {
  const links = (await server.mailsTo(email)).flatMap((mail) => mail.links);
  return new URL(links.findLast((link) => link.includes(`?${key}=`)) ?? "").searchParams.get(key) ?? "";
}

/**
 * Leaves one trace for each thing that holdings looks at: a workspace, a notes lock and a phone.
 */
const fill = async (person: TestClient) => {
  await person.post("/api/teams", { name: "Notes", kind: "personal" });
  await person.post("/api/notes-lock", lock);
  await person.post("/api/push-tokens", { token: "phone", platform: "ios", kinds: ["mention"] });
};

/** The two ways in which the owner of an address gets hold of an account that bears it. */
const ways = {
  "a mailed link": async () => {
    await server.nobody.post("/api/auth/forgot", { email: address });
    const token = await mailedToken(address, "reset");
    expect((await server.nobody.post("/api/auth/reset", { token, password: ownPassword })).status).toBe(200);
    return server.signIn(address, ownPassword);
  },
  // The default is read when the function is called, not when the table is built; by then
  // beforeAll has set the server. The test without mails passes its own.
  Google: async (at: Pick<TestServer, "url" | "nobody"> = server) => {
    await fetch(`${upstream.url}/google/script`, {
      method: "POST",
      body: JSON.stringify({ email: address }),
    });
    // The start gets only the SHA-256 of the verifier, and the finish shows the verifier itself,
    // as in PKCE, which asks for at least 43 characters.
    const verifier = "v".repeat(43);
    const challenge = createHash("sha256").update(verifier).digest("base64url");
    let step = `${at.url}/api/auth/google/start?challenge=${challenge}`;
    // Redirects are followed by hand for three steps. The last location is not fetched: its query
    // holds either the code or the reason for a refusal.
    for (let count = 0; count < 3; count++) {
      step = (await fetch(step, { redirect: "manual" })).headers.get("location") ?? "";
    }
    const { google: code, google_error: reason } = Object.fromEntries(new URL(step).searchParams);
    if (reason) throw new Error(reason);
    const { body } = await at.nobody.post("/api/auth/google/finish", { code, verifier });
    return new TestClient(at.url, body.token);
  },
};

/** What an account holds besides its password. */
async function holdings(person: TestClient) {
  // Counts the phones of all accounts, so one that was merely moved to another account would show
  // as well.
  const phones = server.context.db.prepare("SELECT count(*) FROM push_tokens").pluck().get();
  const { enabled } = (await person.get("/api/notes-lock")).body;
  const { teams } = (await person.get("/api/auth/me")).body;
  return { phones, enabled, teams: teams.map((team: { name: string }) => team.name) };
}

test.each(Object.entries(ways))(
  "the owner of an address who comes by %s finds nothing of whoever signed up with it",
  async (_, comeIn) => {
    const stranger = await signUp(address);
    await fill(stranger);
    await stranger.delete("/api/auth/google");
    // In a workspace of the stranger's other account, the owner's notes would be read along.
    const trap = { owner: "guest@seed.test", members: [address], name: "Private notes" };
    await server.nobody.post("/api/test/team", trap);

    const owner = await comeIn();
    // The empty list of teams covers both the stranger's own workspace and the one that the trap
    // put the address into.
    expect(await holdings(owner)).toEqual({ phones: 0, enabled: false, teams: [] });
    expect((await stranger.get("/api/auth/me")).status).toBe(401);
    await expect(server.signIn(address, "a stranger's")).rejects.toThrow("wrong_credentials");
    // The owner can set up a lock of their own, so nothing of the stranger's stands in its way.
    expect((await owner.post("/api/notes-lock", lock)).status).toBe(200);
  },
);

test("without mails, Google leads into no account that somebody else may have made with the address", async () => {
  const google = { id: "ruvel", secret: "hush", issuer: `${upstream.url}/google` };
  // Needs a server of its own, since the shared one sends mails.
  const quiet = await startTestServer({ google, mail: "" });
  const password = "chosen before";
  try {
    const person = { name: "Somebody", email: "other@example.org", password };
    const { token } = (await quiet.nobody.post("/api/auth/signup", person)).body;
    const stranger = new TestClient(quiet.url, token);
    // They may as well have come to the address later.
    await stranger.post("/api/auth/email", { email: address, password });
    // Without mails the change of address set email_verified to 1 and once_confirmed to 0, so the
    // account looks confirmed though nobody has shown that the address is theirs.
    await expect(ways.Google(quiet)).rejects.toThrow("failed");
    expect((await stranger.get("/api/auth/me")).body.user).toMatchObject({
      email: address,
      hasPassword: true,
    });
    expect((await quiet.nobody.post("/api/auth/login", { email: address, password })).status).toBe(200);

    // Whoever came by Google in the first place comes again.
    quiet.context.db.prepare("UPDATE users SET once_confirmed = 1 WHERE email = ?").run(address);
    // The same way in now succeeds, with once_confirmed as the only thing changed in between.
    expect((await (await ways.Google(quiet)).get("/api/auth/me")).body.user.google).toBe(address);
  } finally {
    await quiet.close();
  }
});

test("a password that an earlier version paused works again once it is changed", async () => {
  const { db } = server.context;
  // Has to sign in before the pause, since the change below needs a session and a paused password
  // opens none.
  const member = await server.signIn("member@seed.test");
  db.prepare("UPDATE users SET password_hash = password_hash || '$paused' WHERE email = ?").run(
    "member@seed.test",
  );
  await expect(server.signIn("member@seed.test")).rejects.toThrow("password_paused");
  // The same password will do as the new one. A stored hash reads cost$salt$key$paused, and the
  // check takes the first three parts, so the current password still proves right; the new hash is
  // written without the ending.
  const change = { currentPassword: "ruvel-test-1", newPassword: "ruvel-test-1" };
  expect((await member.post("/api/auth/password", change)).status).toBe(200);
  await server.signIn("member@seed.test");
});

test.each(Object.entries(ways))(
  "whoever confirmed an address once keeps everything when they come by %s to a new one",
  async (_, comeIn) => {
    const person = await signUp("earlier@example.org");
    // Following the link sets both email_verified and once_confirmed. The update below takes back
    // only the first, so once_confirmed is what still tells this person from a stranger.
    await person.post("/api/auth/verify", { token: await mailedToken("earlier@example.org", "verify") });
    await fill(person);
    // Earlier versions gave accounts their new address before it was confirmed.
    server.context.db
      .prepare("UPDATE users SET email = ?, email_verified = 0 WHERE email = 'earlier@example.org'")
      .run(address);
    expect(await holdings(await comeIn())).toMatchObject({ enabled: true, teams: ["Notes"] });
  },
);

test("a stranger who is still at work cannot keep the owner of an address out", async () => {
  const stranger = await signUp(address);
  await server.nobody.post("/api/auth/forgot", { email: address });
  const token = await mailedToken(address, "reset");
  const change = { currentPassword: "a stranger's", newPassword: "a stranger's" };
  // The address is unconfirmed, so this change leaves the reset link alone, and the owner can
  // still use it below.
  expect((await stranger.post("/api/auth/password", change)).status).toBe(200);

  // What began before the owner came and ends afterwards counts no more: here all of it waits in one line,
  // behind two hashes of the cost that real passwords have.
  const slow = () =>
    isHashedSecret(server.context, "", `${2 ** 17}$c2FsdA$${"A".repeat(43)}`, { groups: [] });
  // Two, because that many hashes run at once. Each costs 2 ** 17 instead of the 2 ** 10 of a test
  // server, 128 times as much. The 43 characters of the key decode to 32 bytes, the length that
  // timingSafeEqual has to find on both sides.
  const before = [slow(), slow()];
  const late = [stranger.post("/api/notes-lock", lock), stranger.post("/api/auth/password", change)];
  const reset = await server.nobody.post("/api/auth/reset", { token, password: ownPassword });
  expect(reset.status).toBe(200);
  // Both requests were sent while the stranger was still signed in; the reset ended that session
  // before they could write.
  expect((await Promise.all(late)).map(({ status }) => status)).toEqual([401, 401]);
  // Lets the slow hashes finish, so that they do not hold up the next test.
  await Promise.all(before);
  const owner = await server.signIn(address, ownPassword);
  expect((await owner.get("/api/notes-lock")).body.enabled).toBe(false);
});

test("a new password ends the links that were asked for before", async () => {
  const member = await server.signIn("member@seed.test");
  const forget = () => server.nobody.post("/api/auth/forgot", { email: "member@seed.test" });
  for (let times = 0; times < 5; times++) await forget();
  const token = await mailedToken("member@seed.test", "reset");
  const change = { currentPassword: "ruvel-test-1", newPassword: "chosen on the phone" };
  // Unlike the stranger's account above, this one is confirmed, so the change drops its reset
  // links.
  expect((await member.post("/api/auth/password", change)).status).toBe(200);
  const late = await server.nobody.post("/api/auth/reset", { token, password: "by the old link" });
  expect(late.body.code).toBe("link_expired");
  await server.signIn("member@seed.test", "chosen on the phone");

  // Had a thief chosen it, the owner would still get in, however many links were asked for before.
  server.context.throttles.giveBack([["passwordLinksAskedFor", "127.0.0.1 member@seed.test"]]);
  await forget();
  const fresh = { token: await mailedToken("member@seed.test", "reset"), password: "the owner's again" };
  // A fresh link works after the change: only the links from before it have ended.
  expect((await server.nobody.post("/api/auth/reset", fresh)).status).toBe(200);
});
