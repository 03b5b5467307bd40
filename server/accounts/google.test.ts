/*
 * Tests signing in with Google against a fake upstream that plays Google's part. visitGoogle tells
 * the upstream who signs in, follows the redirects and gives the address at the end, which carries
 * either a code in google or a reason in google_error. finish then trades the code, together with
 * the verifier, for an account. The tests of wayBack call the function directly, without a server.
 */
import { createHash } from "node:crypto";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startFakeUpstream } from "../fakeUpstream.ts";
import { minute } from "../frame/clock.ts";
import { startTestServer, type TestServer } from "../testing/serverFixture.ts";
import { wayBack } from "./googleRoutes.ts";

let upstream: Awaited<ReturnType<typeof startFakeUpstream>>;
let server: TestServer;
beforeAll(async () => {
  // The upstream has to run first, because its address goes into the server's settings as the
  // issuer.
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

/**
 * The server sees only the SHA-256 hash of the verifier at the start and the verifier itself at
 * the end, as in PKCE. That ties a code to the window that began the sign-in.
 */
const verifier = "v".repeat(43);
const challenge = createHash("sha256").update(verifier).digest("base64url");

/** Goes through the whole sign-in as a browser would, and answers the address that it ends at. */
async function visitGoogle(script: object, query = ""): Promise<URL> {
  await fetch(`${upstream.url}/google/script`, { method: "POST", body: JSON.stringify(script) });
  let address = `${server.url}/api/auth/google/start?challenge=${challenge}&return=%2Fpage%2Fabc%3Fx%3D1${query}`;
  // Three answers redirect: the server's start, the upstream and the server's callback. Following
  // them by hand lets each be checked, and the last address is read without being fetched. The
  // return value in the query stands for /page/abc?x=1.
  for (let step = 0; step < 3; step++) {
    const answer = await fetch(address, { redirect: "manual" });
    expect(answer.status).toBe(302);
    address = answer.headers.get("location") ?? "";
  }
  return new URL(address);
}

const finish = (code: string | null, text = verifier) =>
  server.nobody.post("/api/auth/google/finish", { code, verifier: text });

test("a new person signs in with Google, once for each code", async () => {
  const end = await visitGoogle({ email: "Nour@example.org", name: "Nour" });
  expect([end.pathname, end.searchParams.get("x")]).toEqual(["/page/abc", "1"]);
  const code = end.searchParams.get("google");
  const { body } = await finish(code);
  expect(body).toMatchObject({
    created: true,
    user: {
      name: "Nour",
      email: "nour@example.org",
      google: "nour@example.org",
      emailVerified: true,
      hasPassword: false,
    },
  });
  expect((await finish(code)).body.code).toBe("google_expired");
  // The sub is the address of the first visit while the email is another one. The same account
  // must answer and keep its address, so people are recognised by sub and not by email.
  const again = await visitGoogle({ email: "moved@example.org", sub: "Nour@example.org" });
  const second = await finish(again.searchParams.get("google"));
  expect(second.body).toMatchObject({
    created: false,
    user: { id: body.user.id, email: "nour@example.org" },
  });
});

test("a code is bound to the window that asked, and to five minutes", async () => {
  const stolen = (await visitGoogle({})).searchParams.get("google");
  // A code with another verifier of the same length is refused, so knowing the code alone is not
  // enough.
  expect((await finish(stolen, "w".repeat(43))).body.code).toBe("google_expired");
  const late = (await visitGoogle({})).searchParams.get("google");
  await server.advance(5 * minute);
  expect((await finish(late)).body.code).toBe("google_expired");
});

test("whoever registered an address without confirming it loses the account to its owner", async () => {
  const intruder = await server.signIn("new@seed.test");
  const end = await visitGoogle({ email: "new@seed.test", emailApart: true });
  const { body } = await finish(end.searchParams.get("google"));
  // The account keeps its id, but the password set before the address was confirmed is gone, and
  // so is the session opened with it.
  expect(body.user).toMatchObject({ id: intruder.account.user.id, hasPassword: false, emailVerified: true });
  expect((await intruder.get("/api/auth/me")).status).toBe(401);
  await expect(server.signIn("new@seed.test")).rejects.toThrow("wrong_credentials");
});

test("people turn Google sign-in off and on again", async () => {
  const device = await server.signIn("member@seed.test");
  // Signing in with the address of an existing account connects Google to that account.
  await finish((await visitGoogle({ email: "member@seed.test" })).searchParams.get("google"));
  expect((await device.get("/api/auth/me")).body.user.google).toBe("member@seed.test");
  expect((await device.delete("/api/auth/google")).status).toBe(200);
  expect((await device.get("/api/auth/me")).body.user.googleOff).toBe(true);
  // The account remembers that Google was turned off. Otherwise the next visit would simply
  // connect it again.
  const refused = await visitGoogle({ email: "member@seed.test" });
  expect(refused.searchParams.get("google_error")).toBe("disconnected");
  await device.post("/api/auth/google/allow");
  expect((await visitGoogle({ email: "member@seed.test" })).searchParams.has("google")).toBe(true);
});

test.each([
  [{ cancelled: true }, "cancelled"],
  [{ email: "stranger@example.org", emailVerified: false }, "email_unverified"],
])("a sign-in with %j comes back with %s", async (script, reason) => {
  expect((await visitGoogle(script)).searchParams.get("google_error")).toBe(reason);
});

test("a made-up way back and a made-up challenge end at the start page", async () => {
  const callback = await server.nobody.get("/api/auth/google/callback?state=forged&code=x");
  // With a forged state there is no way back to read, so the start page is the only place left to
  // go.
  expect(callback.headers.get("location")).toBe(`${server.url}/?google_error=expired`);
  const start = await server.nobody.get("/api/auth/google/start?challenge=short");
  expect(start.headers.get("location")).toBe(`${server.url}/?google_error=failed`);
});

// Browsers read "//evil.org/" and "/\\evil.org" as another host, and drop the tab in
// "/\t/evil.org", which makes it the first of these. All must end at the start page. A desktop
// program is reached on its own machine, at port 5123 but not at port 80.
test.each([
  ["web", "/page/1?a=b", 0, "https://notes.org/page/1?a=b&google=c"],
  ["web", "//evil.org/", 0, "https://notes.org/?google=c"],
  ["web", "/\\evil.org", 0, "https://notes.org/?google=c"],
  ["web", "/\t/evil.org", 0, "https://notes.org/?google=c"],
  ["web", "https://evil.org/", 0, "https://notes.org/?google=c"],
  ["phone", "/page/1", 0, "https://notes.org/auth/google/done?google=c"],
  ["desktop", "", 5123, "http://127.0.0.1:5123/?google=c"],
  ["desktop", "", 80, "https://notes.org/?google=c"],
] as const)("%s with return %j and port %i goes back to %s", (client, returnTo, port, address) => {
  expect(wayBack("https://notes.org", { client, returnTo, port, lang: "en" }, { google: "c" })).toBe(address);
});

test("a forgotten password ends the way in of whoever gave their own account the address first", async () => {
  const claim = { sub: "intruder", email: "intruder@example.org" };
  const { body } = await finish((await visitGoogle(claim)).searchParams.get("google"));
  const owner = "owner-to-be@example.org";
  // Puts the account into the state in question by hand: it belongs to the intruder's Google
  // sign-in but carries the owner's address, unconfirmed.
  server.context.db
    .prepare("UPDATE users SET email = ?, email_verified = 0 WHERE id = ?")
    .run(owner, body.user.id);

  await server.nobody.post("/api/auth/forgot", { email: owner });
  const token = new URL((await server.mailsTo(owner)).at(-1)?.links[0] ?? "").searchParams.get("reset");
  await server.nobody.post("/api/auth/reset", { token, password: "only mine now" });
  const again = await finish((await visitGoogle(claim)).searchParams.get("google"));
  // The reset cut the tie between the intruder's Google sign-in and this account, so the same
  // sign-in now leads to a different one.
  expect(again.body.user.id).not.toBe(body.user.id);
});
