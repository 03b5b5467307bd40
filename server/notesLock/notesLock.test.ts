/*
 * Checks the life of a notes password over HTTP: setting it, unlocking, replacing it by a backup
 * code, and moving accounts that have no vault yet. The server sees proofs and a sealed vault, so
 * the fixtures need only the right shape and no real cryptography. Data is reset before each test,
 * which is why every test signs in anew.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestServer, type TestServer } from "../testing/serverFixture.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
beforeEach(() => server.reset());
afterAll(() => server.close());

/**
 * Gives 64 equal digits, which fits the 64 hex characters the server demands.
 */
const proof = (digit: number) => String(digit).repeat(64);
/**
 * The last field is unknown to the server and must still come back unchanged.
 */
const vault = (sealed: string) => ({
  v: 1,
  iterations: 600_000,
  salt: "s",
  sealed,
  backupSalt: "b",
  backupSealed: "bs",
  later: "kept",
});
const first = { password: proof(1), newBackupCode: proof(2), vault: vault("first") };
const second = { password: proof(3), newBackupCode: proof(4), vault: vault("second") };

test("the first vault stays until its backup code replaces it", async () => {
  const guest = await server.signIn("guest@seed.test");
  const ask = async (path: string, body: object) => {
    const answer = await guest.post(`/api/notes-lock${path}`, body);
    return answer.status === 200 ? answer.body : answer.body.code;
  };
  expect((await guest.get("/api/notes-lock")).body).toEqual({ enabled: false, vault: null });
  expect(await ask("", first)).toEqual({ backupCode: null });
  // Sending the same vault again succeeds, so a device that missed the answer can simply repeat
  // the request. A different vault is refused.
  expect(await ask("", first)).toEqual({ backupCode: null });
  expect(await ask("", second)).toBe("lock_exists");
  expect((await guest.get("/api/notes-lock")).body).toEqual({ enabled: true, vault: first.vault });

  expect(await ask("/unlock", { password: proof(1) })).toEqual({});
  expect(await ask("/unlock", { password: proof(9) })).toBe("wrong_notes_password");
  expect(await ask("/forgot", {})).toBe("vault_set");
  // The current password here is the right one, yet with a vault nothing but the backup code
  // counts, so all four ways end in the same error.
  for (const way of [
    {},
    { backupCode: proof(9) },
    { currentPassword: proof(1) },
    { emailCode: "12345678" },
  ]) {
    expect(await ask("/reset", { ...second, ...way })).toBe("wrong_backup_code");
  }
  expect(await ask("/reset", { ...second, backupCode: proof(2) })).toEqual({ backupCode: null });
  // The first reset has already replaced this backup code by proof(4). The repeat passes because
  // the stored vault equals the one sent, which is compared before any code is checked.
  expect(await ask("/reset", { ...second, backupCode: proof(2) })).toEqual({ backupCode: null });
  expect(await ask("/unlock", { password: proof(3) })).toEqual({});
  expect(await ask("", { ...first, password: "not a proof" })).toBe("bad_request");
});

test("a vault nested without end is refused, and does no harm", async () => {
  const guest = await server.signIn("guest@seed.test");
  for (const depth of [30, 3000, 100_000]) {
    // Nested lists take the place of the unknown field. The limit is 20 levels, so 30 is refused
    // by the rule, and the larger depths show that the stack holds.
    const body = JSON.stringify(first).replace('"kept"', "[".repeat(depth) + "]".repeat(depth));
    for (const path of ["", "/reset"]) {
      expect((await guest.post(`/api/notes-lock${path}`, body)).body.code).toBe("bad_request");
    }
  }
  expect((await guest.get("/api/notes-lock")).body.enabled).toBe(false);
});

test("of two devices that set the first password at once one wins", async () => {
  const guest = await server.signIn("guest@seed.test");
  // Both requests may find no lock at first, so storing compares again inside its transaction, and
  // the later one gets 409.
  const answers = await Promise.all([first, second].map((body) => guest.post("/api/notes-lock", body)));
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
  const winner = answers[0]?.status === 200 ? first : second;
  expect((await guest.get("/api/notes-lock")).body.vault).toEqual(winner.vault);
  expect((await guest.post("/api/notes-lock/unlock", { password: winner.password })).status).toBe(200);
});

// The ways in are functions because a mailed code exists only once the test runs, after the reset.
// The backup code has spaces around it, which the server trims.
test.each([
  ["the old password", async () => ({ currentPassword: "old-notes-1" })],
  ["the old backup code", async () => ({ backupCode: " OLD-BACKUP-1 " })],
  ["a mailed code", async () => ({ emailCode: await mailedCode() })],
])("an old account moves to a vault with %s", async (_, wayIn) => {
  const locked = await server.signIn("locked@seed.test");
  expect((await locked.get("/api/notes-lock")).body).toEqual({ enabled: true, vault: null });
  // Without a vault the server checks the password itself, so it is sent as typed and not as a
  // proof.
  expect((await locked.post("/api/notes-lock/unlock", { password: "old-notes-1" })).status).toBe(200);
  expect((await locked.post("/api/notes-lock/reset", { ...first, ...(await wayIn()) })).status).toBe(200);
  expect((await locked.get("/api/notes-lock")).body.vault).toEqual(first.vault);
});

async function mailedCode(): Promise<string> {
  const locked = await server.signIn("locked@seed.test");
  expect((await locked.post("/api/notes-lock/forgot")).body).toEqual({ emailEnabled: true });
  const [mail] = await server.mailsTo("locked@seed.test");
  // Finds the line that consists of exactly eight digits.
  return mail?.text.match(/^\d{8}$/m)?.[0] ?? "";
}

test("a mailed code ends after five wrong tries", async () => {
  const code = await mailedCode();
  const locked = await server.signIn("locked@seed.test");
  const reset = (emailCode: string) => locked.post("/api/notes-lock/reset", { ...first, emailCode });
  // Each wrong try raises the counter stored with the code. After five the code no longer matches
  // the query, so even the right one fails on the sixth.
  for (let tries = 0; tries < 5; tries++) expect((await reset("0")).body.code).toBe("wrong_code");
  expect((await reset(code)).body.code).toBe("wrong_code");
});
