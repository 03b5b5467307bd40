/*
 * Tests accounts from outside, by sending requests to a running test server as devices would.
 * Tokens are read from the mails that the server recorded, and time passes only as far as a test
 * advances the server's clock or really waits. One server is shared and reset before each test;
 * the tests about closed sign-ups and about missing e-mail start their own, since they need other
 * settings, and close it themselves. Most checks compare the code of a refusal rather than its
 * text.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { day, hour } from "../frame/clock.ts";
import { startTestServer, TestClient, type TestServer } from "../testing/serverFixture.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
// Tests change passwords, addresses and names of the seeded accounts, so without this their
// outcome would depend on their order.
beforeEach(() => server.reset());
afterAll(() => server.close());

const person = { name: " Salma ", email: " Salma@Example.org ", password: "eight letters" };
/**
 * Six bytes that no program could show as a picture. They pass because the server looks only at
 * the form of the data address, its size and the first three bytes, ff d8 ff.
 */
const jpeg = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0xe0, 1, 2]).toString("base64")}`;

/** The token of the latest link that was mailed to an address. */
async function mailedToken(email: string, key: "verify" | "reset"): Promise<string> {
  // An address may have got several mails, with links of both kinds, so the last link with the
  // wanted key counts.
  const links = (await server.mailsTo(email)).flatMap((mail) => mail.links);
  return new URL(links.findLast((link) => link.includes(`?${key}=`)) ?? "").searchParams.get(key) ?? "";
}

test("someone signs up, confirms the address and signs in on another device", async () => {
  const { status, body } = await server.nobody.post("/api/auth/signup", person);
  expect(status).toBe(200);
  // Since toEqual allows no further fields, this also shows that a new account comes without
  // picture and without a Google address.
  expect(body.user).toEqual({
    id: expect.stringMatching(/^usr_[a-z0-9]{16}$/),
    name: "Salma",
    email: "salma@example.org",
    emailVerified: false,
    hasPassword: true,
    googleOff: false,
  });
  const verify = { token: await mailedToken("salma@example.org", "verify") };
  expect((await server.nobody.post("/api/auth/verify", verify)).status).toBe(200);
  // Opening the confirmation link a second time must succeed too, unlike the link for a new
  // password, which works once.
  expect((await server.nobody.post("/api/auth/verify", verify)).status).toBe(200);

  const device = await server.signIn("SALMA@example.org", person.password);
  expect(device.account.user.emailVerified).toBe(true);
  expect((await device.get("/api/auth/me")).body).toEqual({ user: device.account.user, teams: [] });
  // The same person again, with the same spaces and capitals, must be recognised as the address
  // stored in small letters.
  expect((await server.nobody.post("/api/auth/signup", person)).body.code).toBe("email_taken");
});

test.each([
  ["signup", { ...person, password: "seven77" }, "short_password"],
  ["signup", { ...person, name: "  " }, "bad_name"],
  ["signup", { ...person, name: "x".repeat(81) }, "bad_name"],
  ["signup", { ...person, name: "\u200b\u3164" }, "bad_name"],
  ["signup", { ...person, email: "nobody" }, "bad_email"],
  ["signup", { ...person, email: 7 }, "bad_request"],
  ["login", { email: "owner@seed.test", password: "wrong" }, "wrong_credentials"],
  ["login", { email: "unknown@seed.test", password: "ruvel-test-1" }, "wrong_credentials"],
  ["login", { email: "google@seed.test", password: "" }, "wrong_credentials"],
  ["reset", { token: "made up", password: "long enough" }, "link_expired"],
  ["verify", { token: "made up" }, "link_expired"],
  ["google/finish", { code: "x", verifier: "y" }, "google_off"],
])("%s with %j is refused as %s", async (path, body, code) => {
  const answer = await server.nobody.post(`/api/auth/${path}`, body);
  expect(answer.body.code).toBe(code);
  // A session that has ended answers 401, as google.test.ts checks; a refused form must stay
  // distinct from that.
  expect(answer.status).not.toBe(401);
});

test("mails come in the language of the interface", async () => {
  await server.nobody.post("/api/auth/signup", { ...person, lang: "ar" });
  const device = await server.signIn("salma@example.org", person.password);
  // Asks for another confirmation mail and gives the subject of the newest one, which shows the
  // language that the account has at that moment.
  const lastMail = async () => {
    await server.advance(hour);
    await device.post("/api/auth/verify/resend");
    return (await server.mailsTo("salma@example.org")).at(-1)?.subject;
  };
  // The range is the Arabic block of Unicode: the Arabic subject has letters from it, the English
  // one has none.
  expect(await lastMail()).toMatch(/[\u0600-\u06ff]/);
  expect((await device.patch("/api/auth/me", { lang: "en" })).status).toBe(200);
  expect(await lastMail()).not.toMatch(/[\u0600-\u06ff]/);
  // Signing in with a language replaces the one set by the patch above.
  await server.nobody.post("/api/auth/login", { ...person, lang: "ar" });
  expect(await lastMail()).toMatch(/[\u0600-\u06ff]/);
});

test("a sign-in ends by signing out, by a new password elsewhere and after 180 days of silence", async () => {
  // Three separate sign-ins of one account, one for each way of ending that the test goes through.
  const [phone, laptop, tablet] = [
    await server.signIn("member@seed.test"),
    await server.signIn("member@seed.test"),
    await server.signIn("member@seed.test"),
  ];
  // Asking is itself a use of the session and starts its time of silence anew, which the steps of
  // 179 days below rely on.
  const isIn = async (device: TestClient) => (await device.get("/api/auth/me")).status === 200;

  await tablet.post("/api/auth/logout");
  expect([await isIn(tablet), await isIn(phone)]).toEqual([false, true]);

  const change = { currentPassword: "wrong", newPassword: "another password" };
  expect((await laptop.post("/api/auth/password", change)).body.code).toBe("wrong_password");
  await laptop.post("/api/auth/password", { ...change, currentPassword: "ruvel-test-1" });
  // The new password ends the phone's session but spares the laptop, from which it was changed.
  expect([await isIn(phone), await isIn(laptop)]).toEqual([false, true]);

  await server.advance(179 * day);
  expect(await isIn(laptop)).toBe(true);
  // By now 358 days have passed since the password change, but never 180 without a request. Were
  // the use after the first 179 days not noted, the laptop would be signed out here.
  await server.advance(179 * day);
  expect(await isIn(laptop)).toBe(true);
  await server.advance(181 * day);
  expect((await laptop.get("/api/auth/me")).body.code).toBe("signed_out");
});

test("a forgotten password is replaced by a link that works once, within an hour", async () => {
  // This account has no password yet, so signing in fails whatever is typed; the catch turns that
  // failure into null.
  const device = await server.signIn("google@seed.test", "none").catch(() => null);
  expect(device).toBeNull();
  const forget = (email: string) => server.nobody.post("/api/auth/forgot", { email });
  const unknown = await forget("nobody@seed.test");
  const known = await forget("google@seed.test");
  // Status and body must be equal for a known and an unknown address, or the form would tell who
  // has an account. Only the mails differ.
  expect([unknown.status, unknown.body]).toEqual([known.status, known.body]);
  expect(await server.mailsTo("nobody@seed.test")).toEqual([]);

  const token = await mailedToken("google@seed.test", "reset");
  // The device looks whether the new password is that of the notes, which must never get here.
  const askLock = () => server.nobody.post("/api/notes-lock/for-reset", { token });
  // Asking about the notes lock must not use the token up, since the reset that follows needs it.
  expect((await askLock()).body).toEqual({ enabled: false, vault: null });
  expect((await server.nobody.post("/api/auth/reset", { token, password: "my first one" })).status).toBe(200);
  // After the reset the token is dead for both requests, not just for a second reset.
  expect((await askLock()).body.code).toBe("link_expired");
  const again = await server.nobody.post("/api/auth/reset", { token, password: "my second one" });
  expect(again.body.code).toBe("link_expired");
  await server.signIn("google@seed.test", "my first one");

  await forget("google@seed.test");
  const late = await mailedToken("google@seed.test", "reset");
  // A full hour is already too late.
  await server.advance(hour);
  const answer = await server.nobody.post("/api/auth/reset", { token: late, password: "my third one" });
  expect(answer.body.code).toBe("link_expired");
});

test("a new address holds at once, unconfirmed, and older links die", async () => {
  const device = await server.signIn("new@seed.test");
  await device.post("/api/auth/verify/resend");
  const oldLink = await mailedToken("new@seed.test", "verify");
  const change = { email: "Newer@seed.test", password: "ruvel-test-1" };
  // This attempt and the next each differ from the valid change in one field, so the code shows
  // which field was refused.
  expect((await device.post("/api/auth/email", { ...change, email: "owner@seed.test" })).body.code).toBe(
    "email_taken",
  );
  expect((await device.post("/api/auth/email", { ...change, password: "wrong" })).body.code).toBe(
    "wrong_password",
  );
  expect((await device.post("/api/auth/email", change)).status).toBe(200);

  // The old link was mailed to the old address. If it still worked, it would confirm the new
  // address without anybody having read mail there.
  expect((await device.post("/api/auth/verify", { token: oldLink })).body.code).toBe("link_expired");
  expect((await device.get("/api/auth/me")).body.user).toMatchObject({
    email: "newer@seed.test",
    emailVerified: false,
  });
  // The old address is told of the change, but gets no link with which to act on the account.
  expect((await server.mailsTo("new@seed.test")).at(-1)?.links).toEqual([]);
  await device.post("/api/auth/verify", { token: await mailedToken("newer@seed.test", "verify") });
  expect((await device.get("/api/auth/me")).body.user.emailVerified).toBe(true);
});

test("name and picture change, and only real small pictures are taken", async () => {
  const device = await server.signIn("member@seed.test");
  expect((await device.patch("/api/auth/me", { name: " Mona " })).status).toBe(200);
  expect((await device.put("/api/auth/avatar", { avatar: jpeg })).status).toBe(200);
  // Each fails for another reason: no data address, bytes that do not start like a JPEG (AAAA is
  // three zero bytes), text after the base64 part, and another media type.
  const fakes = [
    "https://example.org/a.jpg",
    "data:image/jpeg;base64,AAAA",
    `${jpeg}" onerror="`,
    jpeg.replace("jpeg", "svg+xml"),
  ];
  for (const avatar of fakes) expect((await device.put("/api/auth/avatar", { avatar })).status).toBe(415);
  const { name, avatar } = (await device.get("/api/auth/me")).body.user;
  expect([name, avatar]).toEqual(["Mona", expect.stringMatching(/^\/api\/avatars\/[\w-]{43}$/)]);
  // Fetched without signing in, as the key in the address is all that is asked for.
  const picture = await fetch(server.url + avatar);
  expect(picture.headers.get("content-type")).toBe("image/jpeg");
  expect(picture.headers.get("cache-control")).toContain("immutable");
  const bytes = Buffer.from(await picture.arrayBuffer());
  expect(`data:image/jpeg;base64,${bytes.toString("base64")}`).toBe(jpeg);
  await device.put("/api/auth/avatar", { avatar: null });
  expect((await device.get("/api/auth/me")).body.user).not.toHaveProperty("avatar");
  // The variable still holds the former address; its row is gone, so the key leads nowhere.
  expect((await device.get(avatar)).status).toBe(404);
});

test("with sign-ups closed only the first person and invited people get accounts", async () => {
  const closed = await startTestServer({ signups: "invite" });
  // Without the seeded accounts the server has nobody yet, which is the one state in which sign-up
  // is open here.
  await closed.nobody.post("/api/test/reset", { seed: false });
  const isOpen = async () => (await closed.nobody.get("/api/config")).body.signupsEnabled;
  expect(await isOpen()).toBe(true);
  const first = await closed.nobody.post("/api/auth/signup", person);
  expect(await isOpen()).toBe(false);

  const second = { ...person, email: "second@example.org" };
  expect((await closed.nobody.post("/api/auth/signup", second)).body.code).toBe("signups_closed");
  const owner = new TestClient(closed.url, first.body.token);
  // Confirms the address directly in the database; the first person is the only account at this
  // point.
  closed.context.db.prepare("UPDATE users SET email_verified = 1").run();
  const { team } = (await owner.post("/api/teams", { name: "Studio", kind: "team" })).body;
  const { link } = (
    await owner.post(`/api/teams/${team.id}/invites`, { email: second.email, role: "member" })
  ).body;
  const inviteToken = new URL(link).searchParams.get("invite");
  // The same address as the one refused above; only the invitation token makes the difference.
  expect((await closed.nobody.post("/api/auth/signup", { ...second, inviteToken })).status).toBe(200);
  // Signing up with the invitation does not use it up: it can still be read afterwards.
  expect((await closed.nobody.get(`/api/invites/${inviteToken}`)).status).toBe(200);
  await closed.close();
});

test("without e-mail every address counts as confirmed", async () => {
  const quiet = await startTestServer({ mail: "" });
  const { body } = await quiet.nobody.post("/api/auth/signup", person);
  expect(body.user.emailVerified).toBe(true);
  // The answer says that no mail can come, instead of letting the person wait for one.
  expect((await quiet.nobody.post("/api/auth/forgot", { email: person.email })).body).toEqual({
    emailEnabled: false,
  });
  const device = new TestClient(quiet.url, body.token);
  expect((await device.post("/api/auth/verify/resend")).body.code).toBe("no_email");
  await quiet.close();
});

test("names bring no links or lines of their own into mails to strangers", async () => {
  const name = "You won!\n\nhttps://evil.test/prize www.evil.test 1.5";
  const email = "stranger@example.org";
  await server.nobody.post("/api/auth/signup", { name, email, password: "ruvel-test-1" });
  const [mail] = await server.mailsTo(email);
  // The only link left in the mail is the server's own, although the name brought two addresses.
  expect(mail?.links).toEqual([expect.stringContaining("?verify=")]);
  expect(mail?.text).toMatch(/^Hello You won! https: \/\/evil\. test\/prize www\. evil\. test 1\.5,\n/);
});

test.each([
  "one:you@example.org",
  "(one)you@example.org",
  "you@example.org(one)",
  "a@b@c",
  "a\u0000@b.org",
  "y\u200bou@example.org",
  "you@example\u3002org",
])("%j is no address, since people or mail programs would read another one in it", async (email) => {
  // This request answers unknown addresses like known ones, so bad_email shows that the form of
  // the address is refused before that.
  const answer = await server.nobody.post("/api/auth/forgot", { email });
  expect(answer.body.code).toBe("bad_email");
});
