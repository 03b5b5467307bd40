/*
 * Checks the steps of the notes lock against a real team server that runs for the whole file, and
 * against replaced client methods where an answer must be lost, hidden or refused. Local storage
 * is new for each test, but the server's rows stay, so the tests that store a lock each use a
 * different person. Several dialogs within one test share the same storage, which makes them
 * dialogs of one device that differ only in what each has loaded or sent.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { hashSecret } from "../../../server/accounts/passwords.ts";
import { startTeamServer, type TeamServer, type TestPerson } from "../../../server/sync/teamFixture.ts";
import { ApiClient } from "../../api/apiClient.ts";
import { unreachable } from "../../api/apiError.ts";
import { exportNotesKey } from "../../api/sealing.ts";
import { rememberTypedPassword } from "../account/typedPassword.ts";
import { NotesLockSteps, notesLockErrorText } from "./notesLock.ts";

let server: TeamServer;
beforeAll(async () => {
  server = await startTeamServer();
});
afterAll(() => server.stop());

/** Each test is a new device. */
let stored = new Map<string, string>();
// The map is filled again before each test, so no cached vault passes from one test to the next.
// The server address has to be in it before a test makes its client.
beforeEach(() => {
  stored = new Map([["norvi-server-url", server.url]]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
});

/**
 * Each call gives new steps with no loaded lock and no vault sent before, like a dialog that was
 * just opened. What is in `change` replaces methods of this one client. With `mayShow` left false,
 * the question whether the server may see a typed secret is answered with no.
 */
function dialogOf(
  person: TestPerson,
  change: Partial<ApiClient> = {},
  teams = [{ id: "t", encrypted: false }],
  mayShow = false,
) {
  const api = Object.assign(new ApiClient(server.tokens[person]), change);
  return { api, steps: new NotesLockSteps(api, `usr_${person}`, teams, async () => mayShow) };
}

test("a password is set once, opens on every device, and its backup code leads to the same key", async () => {
  const [first, second] = [dialogOf("owner").steps, dialogOf("owner").steps];
  // Loading now makes the second dialog remember that there is no lock. Its later setUp therefore
  // really posts a vault and gets null from the server's refusal; without this line it would see
  // the lock and stop before sending.
  await second.load();
  const made = await first.setUp("first password");
  expect(await second.setUp("another password")).toBeNull();
  const key = await second.unlock("first password");
  if (!made || !(key instanceof CryptoKey)) throw new Error("The notes stay locked");
  expect(await exportNotesKey(key)).toBe(await exportNotesKey(made.key));
  await expect(second.unlock("wrong password")).rejects.toThrow("That notes password is not right");

  const third = dialogOf("owner").steps;
  await expect(third.reset("0000-0000", "new password")).rejects.toThrow("That backup code is not right");
  // Small letters are accepted because the code is normalized before it derives a key. The reset
  // wraps the key that the code opened, so the notes key stays while both secrets change.
  const changed = await third.reset(made.backupCode.toLowerCase(), "new password");
  expect(await exportNotesKey(changed.key)).toBe(await exportNotesKey(made.key));

  const { steps, api } = dialogOf("owner");
  // With both calls failing, load falls back to the vault that the last reset cached on this
  // device. The failed check of the proof is ignored too, since the password has already opened
  // the vault here.
  api.post = () => Promise.reject(unreachable());
  api.get = () => Promise.reject(unreachable());
  expect(await steps.unlock("new password")).not.toBeNull();
});

test("when the answer is lost, the next try still ends with the backup code that counts", async () => {
  const { steps, api } = dialogOf("admin");
  const post = api.post;
  // The first post reaches the server and stores the vault, and only its answer is lost. The real
  // method is put back before the throw, so the second try goes through normally.
  api.post = async (path, body) => {
    await post(path, body);
    api.post = post;
    throw unreachable();
  };
  await expect(steps.setUp("my password")).rejects.toThrow("Could not reach the server");
  // Same step and same password, so the very same vault is sent again. A newly made one would
  // carry a backup code that does not match what the server stored.
  const made = await steps.setUp("my password");
  if (!made) throw new Error("The vault was not accepted again");
  // A fresh dialog opens the stored vault with the returned code, which fails unless both belong
  // together.
  await dialogOf("admin").steps.reset(made.backupCode, "my next password");
});

test("a server that was restored without the lock gets it again, from whoever knows the password alone", async () => {
  const made = await dialogOf("stranger").steps.setUp("my password");
  const restore = () =>
    server.context.db.prepare("DELETE FROM notes_locks WHERE user = 'usr_stranger'").run();
  // The server now says that no lock is set while the device still has the vault, so load returns
  // the cached one and treats the lock as lost.
  restore();
  const { steps } = dialogOf("stranger");
  expect(await steps.load()).toMatchObject({ enabled: true });
  expect(await steps.setUp("somebody else's")).toBeNull();
  await expect(steps.unlock("somebody else's")).rejects.toThrow("That notes password is not right");
  // The cached vault yields the old key, which is wrapped again and sent as a first lock. That is
  // why unlock returns a vault with a new backup code here instead of a bare key.
  const renewed = await steps.unlock("my password");
  if (!made || !renewed || !("backupCode" in renewed)) throw new Error("There is no new backup code");
  expect(await exportNotesKey(renewed.key)).toBe(await exportNotesKey(made.key));
  restore();
  // The lock is lost once more, so this reset has to create one instead of replacing it.
  await dialogOf("stranger").steps.reset(renewed.backupCode, "my next password");
  // Without the cached copy, the next unlock can succeed only with the vault that the server got
  // from the reset.
  stored.delete("norvi-notes-vault:usr_stranger");
  expect(await dialogOf("stranger").steps.unlock("my next password")).toBeInstanceOf(CryptoKey);
});

test("a password from before vaults must give way to a new one", async () => {
  const hash = await hashSecret(server.context, "old-notes-1");
  // A row without a vault makes the server report an enabled lock with nothing to open on the
  // device.
  server.context.db
    .prepare("INSERT INTO notes_locks (user, password_hash, backup_hash) VALUES ('usr_member', ?, ?)")
    .run(hash, hash);
  const { steps } = dialogOf("member", {}, [], true);
  // Null means that the server accepted the password itself. The steps keep it, both to refuse it
  // as the new one and to send it along as the current one.
  expect(await steps.unlock("old-notes-1")).toBeNull();
  await expect(steps.upgrade("old-notes-1")).rejects.toThrow("Choose a password you have not used before");
  await steps.upgrade("brand new notes");
  // This dialog refuses to show a secret, so it can unlock only if the upgrade left a vault.
  expect(await dialogOf("member").steps.unlock("brand new notes")).not.toBeNull();
});

// Either sign is enough alone: a cached vault, or an encrypted workspace with at least one
// document.
test.each([
  ["this device knew its vault", [], true],
  ["a workspace holds sealed notes", [{ id: "sealed", encrypted: true }], false],
])("the password stays here when the server hides the vault though %s", async (_name, teams, isCached) => {
  const sent = vi.fn();
  const get = async (path: string) =>
    path.includes("/sync") ? { docs: [{}] } : { enabled: true, vault: null };
  if (isCached)
    stored.set("norvi-notes-vault:usr_viewer", JSON.stringify({ enabled: true, vault: { v: 1 } }));
  const { steps } = dialogOf("viewer", { get, post: sent }, teams);
  await expect(steps.unlock("secret")).rejects.toThrow("your password was not sent");
  // The refusal comes before the answer is remembered, so the second try asks again and meets the
  // same refusal. Had the empty answer been kept, it would have removed the cached vault.
  await expect(steps.unlock("secret")).rejects.toThrow("your password was not sent");
  expect(sent).not.toHaveBeenCalled();
});

test("a new device shows the server neither password nor backup code without asking", async () => {
  // A null `backupCode` is what a reset needs to count as accepted.
  const sent = vi.fn(async () => ({ backupCode: null }));
  const { steps } = dialogOf("viewer", { get: async () => ({ enabled: true, vault: null }), post: sent }, []);
  await expect(steps.unlock("secret")).rejects.toThrow("Your notes password was not sent.");
  await expect(steps.reset("1A2B3-C4D5E", "new secret")).rejects.toThrow("was not sent");
  expect(sent).not.toHaveBeenCalled();
  // A mailed code came from the server itself.
  await steps.reset(" 12345678 ", "new secret");
  expect(sent).toHaveBeenCalledOnce();
});

test("the password just typed for the account does not become the notes password", async () => {
  const sent = vi.fn();
  const { steps } = dialogOf(
    "viewer",
    { get: async () => ({ enabled: false, vault: null }), post: sent },
    [],
  );
  // The comparison comes before a vault is made or posted, so nothing is sent.
  rememberTypedPassword("one for all");
  await expect(steps.setUp("one for all")).rejects.toThrow("Choose another one here");
  expect(sent).not.toHaveBeenCalled();
});

test("a server without notes locks is named as outdated", async () => {
  // Requests now go below a path that the server does not know. Its 404 is not an offline error,
  // so load passes it on and it becomes the sentence about updating.
  stored.set("norvi-server-url", `${server.url}/api/older`);
  const failure = await dialogOf("viewer")
    .steps.setUp("some password")
    .catch((error: unknown) => error);
  expect(notesLockErrorText(failure)).toBe("Your Ruvel server needs updating before it can lock notes.");
});
