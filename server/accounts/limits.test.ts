/*
 * Checks how the server slows down guessing, mailing and probing without shutting out the people
 * whose accounts are concerned. The tests share one server, which is reset before each of them,
 * and play different clients by naming an address in a header. Most limits are shown from both
 * sides: the last request that passes and the first that is refused. Time moves only through
 * `server.advance`, so waiting periods cost nothing. The last two tests need no server, as they
 * call the waiting line and the address reader directly.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { hour, minute } from "../frame/clock.ts";
import { FairLine } from "../frame/fairLine.ts";
import { clientNetwork } from "../frame/throttles.ts";
import { startTestServer, TestClient, type TestServer } from "../testing/serverFixture.ts";

let server: TestServer;
beforeAll(async () => {
  // Has the server take the client's address from X-Forwarded-For; without it the tests could not
  // pose as different clients.
  server = await startTestServer({ trustProxy: true });
});
beforeEach(() => server.reset());
afterAll(() => server.close());

/**
 * The password of the seeded accounts, also used for those that the tests sign up.
 */
const right = "ruvel-test-1";
const home = "192.0.2.1";
/** The address of one of many attackers. */
const elsewhere = (number: number) => `198.51.100.${number}`;

const ask = (path: string, body: object, from = home) =>
  server.nobody.ask("POST", `/api/auth/${path}`, body, { "X-Forwarded-For": from });
const signIn = async (from: string, password = right, email = "owner@seed.test") =>
  (await ask("login", { email, password }, from)).status;
/**
 * Sends the guesses all at once, so the count must also hold for requests that overlap.
 */
const guess = (from: string, times: number) =>
  Promise.all(Array.from({ length: times }, () => signIn(from, "guess")));
const mailCount = async (email: string) => (await server.mailsTo(email)).length;

// Of twelve guesses ten are judged and two refused. After that even the right password is refused
// from there, while another account from the same address and the same account from another
// address still work.
test("ten wrong passwords shut out the client address they came from, for that account", async () => {
  const statuses = await guess(elsewhere(1), 12);
  expect(statuses.filter((status) => status === 429)).toHaveLength(2);
  const blocked = await ask("login", { email: "owner@seed.test", password: right }, elsewhere(1));
  expect(blocked.body).toMatchObject({ code: "slow_down", retryAfter: expect.any(Number) });
  expect(Number(blocked.headers.get("retry-after"))).toBe(blocked.body.retryAfter);

  expect(await signIn(elsewhere(1), right, "member@seed.test")).toBe(200);
  expect(await signIn(home)).toBe(200);
  await server.advance(15 * minute);
  expect(await signIn(elsewhere(1))).toBe(200);
});

// Ten addresses with ten guesses each make the hundred. The eleventh is refused although it never
// guessed, whereas `home` gets in because it signed in before.
test("a hundred from everywhere shut out only addresses that never signed in to the account", async () => {
  expect(await signIn(home)).toBe(200);
  for (let number = 1; number <= 10; number++) await guess(elsewhere(number), 10);
  expect(await signIn(elsewhere(11))).toBe(429);
  expect(await signIn(home)).toBe(200);
  // Nor do others at that address shut its people out by guessing at many accounts.
  for (let number = 0; number < 100; number++) await signIn(home, "guess", `nobody-${number}@seed.test`);
  expect(await signIn(home, "guess", "nobody@seed.test")).toBe(429);
  expect(await signIn(home)).toBe(200);
});

// The 27 mistyped passwords no longer count once their three owners have signed in. Otherwise they
// would make 126 with the 99 guesses that follow, and admin would be refused. The guess after that
// is the hundredth, so guest, who never signed in from here, is shut out even with the right
// password.
test("at an address that many share, mistyped passwords count until their people sign in", async () => {
  for (const name of ["owner", "member", "viewer"]) {
    for (let times = 0; times < 9; times++) await signIn(home, "mistyped", `${name}@seed.test`);
    expect(await signIn(home, right, `${name}@seed.test`)).toBe(200);
  }
  for (let number = 0; number < 99; number++) await signIn(home, "guess", `nobody-${number}@seed.test`);
  expect(await signIn(home, right, "admin@seed.test")).toBe(200);
  expect(await signIn(home, "guess", "nobody@seed.test")).toBe(403);
  expect(await signIn(home, right, "guest@seed.test")).toBe(429);
});

// The new address never sees a password before the guessing starts: a single request with the
// session's token is enough to make it known to the account.
test("an address where a device is still in use stays known, also when somebody moves", async () => {
  const { body } = await ask("login", { email: "owner@seed.test", password: right });
  await server.advance(2 * hour);
  const headers = { "X-Forwarded-For": "192.0.2.99" };
  await new TestClient(server.url, body.token).ask("GET", "/api/auth/me", undefined, headers);
  for (let number = 1; number <= 10; number++) await guess(elsewhere(number), 10);
  expect(await signIn("192.0.2.99")).toBe(200);
});

test("whoever forgot their password signs in at once with the new one, whatever was tried before", async () => {
  // Ten misses from `home` and ninety from elsewhere fill both counts, the one for this address
  // and the one for the whole account.
  await guess(home, 10);
  for (let number = 1; number <= 9; number++) await guess(elsewhere(number), 10);
  expect(await signIn(home)).toBe(429);
  // Others had links sent until no more go out; those that arrived work.
  const forget = (from: string) => ask("forgot", { email: "owner@seed.test" }, from);
  for (let times = 0; times < 5; times++) await forget(elsewhere(1));
  expect((await forget(elsewhere(1))).status).toBe(429);
  // `home` gets the usual answer but sets off no sixth mail, since an earlier link still works.
  expect((await forget(home)).status).toBe(200);
  const mails = await server.mailsTo("owner@seed.test");
  expect(mails).toHaveLength(5);
  const token = new URL(mails.at(-1)?.links[0] ?? "").searchParams.get("reset");
  expect((await ask("reset", { token, password: "a new password" })).status).toBe(200);
  // The reset has to clear the misses of `home` and also make it known to the account, or these
  // hundred new guesses would shut it out again.
  for (let number = 1; number <= 10; number++) await guess(elsewhere(number), 10);
  expect(await signIn(home, "a new password")).toBe(200);
});

test.each([
  ["the password", "password", { currentPassword: "guess", newPassword: "long enough" }],
  ["the notes password", "../notes-lock/unlock", { password: "guess" }],
])("guesses at %s of somebody signed in end after ten in all", async (_, path, body) => {
  const device = await server.signIn("locked@seed.test");
  const statuses: number[] = [];
  // Each guess comes from another address, so only a count kept for the account can reach ten.
  for (let number = 1; number <= 11; number++) {
    const headers = { "X-Forwarded-For": elsewhere(number) };
    statuses.push((await device.ask("POST", `/api/auth/${path}`, body, headers)).status);
  }
  expect(statuses).toEqual([...Array(10).fill(403), 429]);
});

test("one address gets five mails an hour about accounts, however they are set off", async () => {
  const target = "target@example.org";
  // Each round signs up with the target address and then moves the new account off it, which frees
  // the address for the next round. The sixth signup succeeds as well, only without a mail.
  for (let number = 0; number < 6; number++) {
    const person = { name: "Sender", email: target, password: right };
    const { status, body } = await ask("signup", person);
    expect(status).toBe(200);
    const sender = new TestClient(server.url, body.token);
    await sender.post("/api/auth/email", { email: `sender-${number}@example.org`, password: right });
  }
  expect(await mailCount(target)).toBe(5);
  const mover = await server.signIn("member@seed.test");
  // A confirmed account can move only by the mailed link, so here the request itself is refused
  // instead of going through without a mail.
  const refused = await mover.post("/api/auth/email", { email: target, password: right });
  expect(refused.body.code).toBe("slow_down");
  await server.advance(hour);
  expect((await mover.post("/api/auth/email", { email: target, password: right })).status).toBe(200);
  // The confirmed address that somebody leaves always hears of it.
  expect(await mailCount("member@seed.test")).toBe(1);
});

test("invitations to one address are mailed five times an hour, and hold without a mail", async () => {
  const owner = await server.signIn("owner@seed.test");
  const emailed: boolean[] = [];
  for (let number = 0; number < 6; number++) {
    const { team } = (await owner.post("/api/teams", { name: `Team ${number}`, kind: "team" })).body;
    const invitation = { email: "target@example.org", role: "member" };
    const { body } = await owner.post(`/api/teams/${team.id}/invites`, invitation);
    expect(body.link).toContain("/?invite=");
    emailed.push(body.emailed);
  }
  expect(emailed).toEqual([true, true, true, true, true, false]);
  expect(await mailCount("target@example.org")).toBe(5);
});

test("nobody finds out without end which addresses have accounts", async () => {
  const taken = { name: "Crowd", email: "owner@seed.test", password: right };
  const codes = await Promise.all(
    Array.from({ length: 61 }, async () => (await ask("signup", taken)).body.code),
  );
  // Sixty of the 61 signups are answered; from the next one on, the answer no longer tells whether
  // the address is taken.
  expect(codes.filter((code) => code === "slow_down")).toHaveLength(1);
  const mover = await server.signIn("member@seed.test");
  const change = { email: "owner@seed.test", password: right };
  for (let times = 0; times < 10; times++) {
    expect((await mover.post("/api/auth/email", change)).body.code).toBe("email_taken");
  }
  expect((await mover.post("/api/auth/email", change)).body.code).toBe("slow_down");
});

test("whoever waits for a hash comes in turn between groups, then between those within one", async () => {
  const line = new FairLine(1);
  const done: string[] = [];
  const work = (path: string) => line.run({ groups: path.split(" ") }, async () => void done.push(path));
  const asked = ["x", "x", "x", "x", "office 1", "office 1", "office 2", "home"];
  await Promise.all(asked.map(work));
  // The first x starts at once as the line is idle, and the other seven wait. The groups then take
  // turns: x, office, home, then x, office, then x, office. Within office, 1 and 2 alternate, so
  // the second "office 1" comes after "office 2".
  expect(done).toEqual(["x", "x", "office 1", "home", "x", "office 2", "x", "office 1"]);

  // Nothing is done for those who hung up, nor for more than can wait.
  const left = line.run({ groups: [], isGone: () => true }, async () => done.push("in vain"));
  await expect(left).rejects.toThrow("slow_down");
  // Entered in one go into an idle line, 101 get their turn and one is refused. The work after it
  // shows that refusals do not leave the line stuck.
  const crowd = await Promise.allSettled(Array.from({ length: 102 }, () => work("crowd")));
  expect(crowd.filter(({ status }) => status === "rejected")).toHaveLength(1);
  await work("later");
  expect(done.at(-1)).toBe("later");
});

// An IPv4 address counts whole, without its port and also when written as IPv6. Of an IPv6 address
// only the first four groups count, since one customer commonly holds all addresses below them and
// could otherwise change address for each guess. Text that is no address stays as it is.
test.each([
  ["203.0.113.7", "203.0.113.7"],
  ["203.0.113.7:51234", "203.0.113.7"],
  ["::ffff:203.0.113.7", "203.0.113.7"],
  ["2001:db8:1:2:3:4:5:6", "2001:db8:1:2"],
  ["2001:0DB8:1:2::", "2001:db8:1:2"],
  ["[2001:db8::7]:443", "2001:db8:0:0"],
  ["fe80::1%eth0", "fe80:0:0:0"],
  ["::1", "0:0:0:0"],
  ["unknown", "unknown"],
])("%s counts as %s", (address, network) => expect(clientNetwork(address)).toBe(network));
