import { randomInt } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { z } from "zod";
import type { Id, Ms, NotesLock, Vault } from "../../src/api/contract/records.ts";
import { notesCodeMail } from "../accounts/accountMails.ts";
import { requireMailToken } from "../accounts/mailTokens.ts";
import { askerOf, hashSecret, isHashedSecret } from "../accounts/passwords.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { limitTries } from "../accounts/tries.ts";
import { ApiError } from "../frame/apiError.ts";
import { hour } from "../frame/clock.ts";
import type { Request, Room, ServerContext } from "../frame/context.ts";
import { checkAgain, readJson } from "../frame/requests.ts";

const codeLife = hour;
const mostCodeTries = 5;

interface LockRow {
  vault: string | null;
  password_hash: string;
  backup_hash: string;
}

/** Whether lists and objects lie in each other so deep at most. */
function isNestedWithin(levels: number, value: unknown): boolean {
  if (typeof value !== "object" || value === null) return true;
  return levels > 0 && Object.values(value).every((part) => isNestedWithin(levels - 1, part));
}

/** Later versions may add fields; comparing and writing them must not run out of stack. */
const vault = z
  .looseObject({
    v: z.literal(1),
    iterations: z.number().int().positive(),
    salt: z.string().min(1),
    sealed: z.string().min(1),
    backupSalt: z.string().min(1),
    backupSealed: z.string().min(1),
  })
  .refine((sent) => isNestedWithin(20, sent));
const proof = z.string().regex(/^[0-9a-f]{64}$/);
const newLock = z.object({ password: proof, newBackupCode: proof, vault });
const resetBody = newLock.extend({
  backupCode: z.string().optional(),
  currentPassword: z.string().optional(),
  emailCode: z.string().optional(),
});

/**
 * The notes password. It never gets here: devices send proofs that were derived from it, and the notes key
 * sealed in a vault, which is kept exactly as it came. Accounts from before vaults have a password that the
 * server checks itself, until they choose a new one.
 */
export const notesLockRoom: Room = {
  addRoutes(app, server) {
    const { db } = server;
    const findLock = (userId: Id) =>
      db.prepare<[Id], LockRow>("SELECT * FROM notes_locks WHERE user = ?").get(userId);
    const readVault = (lock: LockRow | undefined) => (lock?.vault ? (JSON.parse(lock.vault) as Vault) : null);
    const hasVault = (lock: LockRow | undefined, sent: Vault) => isDeepStrictEqual(readVault(lock), sent);

    const answerFor = (userId: Id): NotesLock => {
      const lock = findLock(userId);
      return { enabled: lock !== undefined, vault: readVault(lock) };
    };
    app.get("/api/notes-lock", (request) => request.json(answerFor(requirePerson(server, request).user.id)));

    /** For whoever chooses a new password for their account by a mailed link, and is signed in nowhere. */
    app.post("/api/notes-lock/for-reset", async (request) => {
      const { token } = await readJson(request, z.object({ token: z.string() }));
      return request.json(answerFor(requireMailToken(server, request, token, "reset").user));
    });

    /** Stores the lock, unless another device changed it since it was checked. */
    const store = async (
      request: Request,
      userId: Id,
      checked: LockRow | undefined,
      body: z.infer<typeof newLock>,
    ) => {
      const asker = askerOf(server, request);
      const passwordHash = await hashSecret(server, body.password, asker);
      const backupHash = await hashSecret(server, body.newBackupCode, asker);
      // Somebody may have lost the account to its owner meanwhile, and must not lock them out now.
      checkAgain(request);
      return db.transaction(() => {
        if (!isDeepStrictEqual(findLock(userId), checked)) return false;
        const write =
          "INSERT OR REPLACE INTO notes_locks (user, vault, password_hash, backup_hash) VALUES (?, ?, ?, ?)";
        db.prepare(write).run(userId, JSON.stringify(body.vault), passwordHash, backupHash);
        db.prepare("DELETE FROM mail_tokens WHERE user = ? AND purpose = 'notes'").run(userId);
        return true;
      })();
    };

    app.post("/api/notes-lock", async (request) => {
      const { user } = requirePerson(server, request);
      const body = await readJson(request, newLock);
      // A second vault would hold another key, and every note sealed so far could never be read again.
      const isSet = findLock(user.id) !== undefined || !(await store(request, user.id, undefined, body));
      if (isSet && !hasVault(findLock(user.id), body.vault)) throw new ApiError("lock_exists");
      return request.json({ backupCode: null });
    });

    app.post("/api/notes-lock/unlock", async (request) => {
      const { user } = requirePerson(server, request);
      const { password } = await readJson(request, z.object({ password: z.string() }));
      const isRight = await limitTries(server, `notes ${user.id}`, () =>
        isHashedSecret(server, password, findLock(user.id)?.password_hash, askerOf(server, request)),
      );
      if (!isRight) throw new ApiError("wrong_notes_password");
      return request.json({});
    });

    app.post("/api/notes-lock/reset", async (request) => {
      const { user } = requirePerson(server, request);
      const body = await readJson(request, resetBody);
      const lock = findLock(user.id);
      if (!hasVault(lock, body.vault)) {
        await requireWayIn(server, request, user.id, lock, body);
        const isStored = await store(request, user.id, lock, body);
        if (!isStored && !hasVault(findLock(user.id), body.vault)) throw new ApiError("wrong_backup_code");
      }
      return request.json({ backupCode: null });
    });

    app.post("/api/notes-lock/forgot", (request) => {
      const { user } = requirePerson(server, request);
      const lock = findLock(user.id);
      if (lock?.vault) throw new ApiError("vault_set");
      if (lock && server.mails.isOn) {
        server.throttles.take("mailsToAddress", user.email);
        const code = String(randomInt(10 ** 8)).padStart(8, "0");
        db.transaction(() => {
          db.prepare("DELETE FROM mail_tokens WHERE user = ? AND purpose = 'notes'").run(user.id);
          db.prepare(
            "INSERT INTO mail_tokens (token_hash, user, purpose, email, expires_at) VALUES (?, ?, 'notes', ?, ?)",
          ).run(codeFingerprint(server, user.id, code), user.id, user.email, server.clock.now() + codeLife);
          server.mails.queue(notesCodeMail(user, code));
        })();
      }
      return request.json({ emailEnabled: server.mails.isOn });
    });
  },
};

function codeFingerprint({ serverKey }: ServerContext, userId: Id, code: string): string {
  return serverKey.keyedFingerprint(`notes ${userId} ${code}`);
}

/**
 * Checks what allows a new notes password. With a vault that is the backup code alone: whoever can read the
 * person's mail must never be able to replace the key.
 */
async function requireWayIn(
  server: ServerContext,
  request: Request,
  userId: Id,
  lock: LockRow | undefined,
  { backupCode, currentPassword, emailCode }: z.infer<typeof resetBody>,
): Promise<void> {
  const check = (test: () => boolean | Promise<boolean>) => limitTries(server, `notes ${userId}`, test);
  const isHashed = (secret: string, hash: string | undefined) =>
    isHashedSecret(server, secret, hash, askerOf(server, request));
  if (!lock?.vault && currentPassword !== undefined) {
    const isRight = await check(() => isHashed(currentPassword, lock?.password_hash));
    if (!isRight) throw new ApiError("wrong_notes_password");
  } else if (!lock?.vault && emailCode !== undefined) {
    if (!(await check(() => isMailedCode(server, userId, emailCode)))) throw new ApiError("wrong_code");
  } else {
    const isRight = await check(() => isHashed(backupCode?.trim() ?? "", lock?.backup_hash));
    if (!isRight) throw new ApiError("wrong_backup_code");
  }
}

/** Counts the try before it looks, so that a code ends after a few of them. */
function isMailedCode(server: ServerContext, userId: Id, code: string): boolean {
  const { db, clock } = server;
  const sent = db
    .prepare<[Id, Ms, number], { token_hash: string }>(
      `UPDATE mail_tokens SET tries = tries + 1
       WHERE user = ? AND purpose = 'notes' AND expires_at > ? AND tries < ? RETURNING token_hash`,
    )
    .get(userId, clock.now(), mostCodeTries);
  return sent?.token_hash === codeFingerprint(server, userId, code.trim());
}
