import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { NotesLock, PullAnswer, TeamRecord } from "../../api/contract/records.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import { syncPath } from "../../api/syncPath.ts";
import { isAccountPassword } from "../account/typedPassword.ts";
import { isKnownSealed } from "../sync/sealMarks.ts";
import { readCachedVault, writeCachedVault } from "./notesKeyCache.ts";
import {
  type CreatedVault,
  createVault,
  type OpenedVault,
  unlockVaultWithBackupCode,
  unlockVaultWithPassword,
  WrongSecretError,
} from "./vault.ts";

type Step = "setup" | "upgrade" | "forgot";

export function notesLockErrorText(failure: unknown): string {
  if (failure instanceof ApiError && failure.status === 404) {
    return "Your Ruvel server needs updating before it can lock notes.";
  }
  return (failure instanceof Error && failure.message) || "Something went wrong. Try again.";
}

/** Says a wrong secret in words; other failures pass on. */
const sayWrong = (sentence: string) => (failure: unknown) => {
  throw failure instanceof WrongSecretError ? new Error(sentence) : failure;
};

/**
 * What a person does about their notes password, step by step. One of these lives as long as its dialog,
 * since a step that is sent again must send the very same vault.
 */
export class NotesLockSteps {
  private lock: NotesLock | null = null;
  /** The server was restored from a backup without the lock, which this device still has. */
  private isLost = false;
  /** The vault last sent: when its answer was lost, only this one has the backup code that now counts. */
  private sent: { step: Step; password: string; vault: CreatedVault } | null = null;
  /** A password from before vaults. The server has seen it, so a new one must replace it. */
  private oldPassword = "";

  constructor(
    private readonly api: Pick<ServerClient, "get" | "post">,
    private readonly userId: string | undefined,
    private readonly teams: readonly Pick<TeamRecord, "id" | "encrypted">[],
    /** Asks the person whether the server may see a secret as it was typed. */
    private readonly askToShow: () => Promise<boolean>,
  ) {}

  /** Whether a notes password is set, and its vault; from this device while the server is away. */
  async load(): Promise<NotesLock> {
    const cached = this.userId ? readCachedVault(this.userId) : null;
    try {
      const lock = (await this.api.get("/api/notes-lock")) as NotesLock;
      await this.refuseHiddenVault(lock, cached);
      // Nobody may choose another password here, and open with it what the lost one closed.
      this.isLost = !lock.enabled && cached !== null;
      const present = this.isLost && cached ? cached : lock;
      this.remember(present);
      return present;
    } catch (failure) {
      // It may be out of date, so the next step asks the server again.
      if (cached && isOfflineError(failure)) return cached;
      throw failure;
    }
  }

  private remember(lock: NotesLock): void {
    this.lock = lock;
    if (this.userId) writeCachedVault(this.userId, lock);
  }

  /**
   * Without a vault the typed password itself goes to the server. A server that only hides the vault of
   * encrypted notes must never get it.
   */
  private async refuseHiddenVault(lock: NotesLock, cached: NotesLock | null): Promise<void> {
    if (!lock.enabled || lock.vault) return;
    if (cached?.vault || (await this.hasSealedNotes())) {
      throw new Error(
        "The server holds back the lock of your encrypted notes, so your password was not sent. Ask its administrator.",
      );
    }
  }

  /** Sealed documents prove that there is a vault. An encrypted workspace may also be new and empty. */
  private async hasSealedNotes(): Promise<boolean> {
    if (this.teams.some(({ id }) => isKnownSealed(id))) return true;
    for (const team of this.teams.filter((one) => one.encrypted)) {
      const { docs } = (await this.api.get(syncPath(team.id, "&since=0"))) as PullAnswer;
      if (docs.length > 0) return true;
    }
    return false;
  }

  /**
   * A new device cannot tell a password from before vaults from a vault that the server hides; the person can.
   */
  private async showSecret(): Promise<void> {
    if (!(await this.askToShow())) throw new Error("Your notes password was not sent.");
  }

  private async current(): Promise<NotesLock> {
    return this.lock ?? (await this.load());
  }

  /**
   * The notes key; null when the password is one from before vaults, which must be replaced now. A server that lost the
   * lock gets a new one for the same key, with a backup code that the person has to see.
   */
  async unlock(password: string): Promise<CryptoKey | CreatedVault | null> {
    const { vault } = await this.current();
    if (!vault) {
      await this.showSecret();
      await this.api.post("/api/notes-lock/unlock", { password });
      this.oldPassword = password;
      return null;
    }
    const { key, proof } = await unlockVaultWithPassword(vault, password).catch(
      sayWrong("That notes password is not right"),
    );
    if (this.isLost) {
      const made = await this.sendFirst(password, key);
      return made ?? this.unlock(password);
    }
    await this.api.post("/api/notes-lock/unlock", { password: proof }).catch((failure: unknown) => {
      // The device has opened the vault by itself.
      if (!isOfflineError(failure)) throw failure;
    });
    return key;
  }

  /** The first notes password. Null when one was set elsewhere meanwhile: a second key would lock the notes for good. */
  async setUp(password: string): Promise<CreatedVault | null> {
    const { enabled } = await this.current();
    if (enabled && !this.sent) return null;
    return this.sendFirst(password);
  }

  /** Gives a server without a lock one. Null when another device did so meanwhile. */
  private async sendFirst(password: string, key?: CryptoKey): Promise<CreatedVault | null> {
    try {
      return await this.send("setup", password, "/api/notes-lock", {}, key);
    } catch (failure) {
      if (!(failure instanceof ApiError && failure.code === "lock_exists")) throw failure;
      this.sent = null;
      await this.load();
      return null;
    }
  }

  /** Replaces a password from before vaults, after it was checked. */
  async upgrade(password: string): Promise<CreatedVault> {
    if (password === this.oldPassword) {
      throw new Error("Choose a password you have not used before: Ruvel's server saw the old one");
    }
    return this.send("upgrade", password, "/api/notes-lock/reset", { currentPassword: this.oldPassword });
  }

  /** A new password for somebody who has a backup code, or a mailed code while there is no vault. */
  async reset(code: string, password: string): Promise<CreatedVault> {
    const { vault } = await this.current();
    if (!vault) {
      const mailed = code.trim();
      const isMailed = /^\d{8}$/.test(mailed);
      if (!isMailed) await this.showSecret();
      const way: Record<string, string> = isMailed ? { emailCode: mailed } : { backupCode: code };
      return this.send("forgot", password, "/api/notes-lock/reset", way);
    }
    const opened: OpenedVault = await unlockVaultWithBackupCode(vault, code).catch(
      sayWrong("That backup code is not right"),
    );
    const path = this.isLost ? "/api/notes-lock" : "/api/notes-lock/reset";
    return this.send("forgot", password, path, { backupCode: opened.proof }, opened.key);
  }

  /** Asks for a code by e-mail; false when the server sends none. */
  async mailCode(): Promise<boolean> {
    const answer = (await this.api.post("/api/notes-lock/forgot", {})) as { emailEnabled?: boolean };
    return answer.emailEnabled === true;
  }

  private async send(
    step: Step,
    password: string,
    path: string,
    way: Record<string, string> = {},
    key?: CryptoKey,
  ): Promise<CreatedVault> {
    if (isAccountPassword(password)) {
      throw new Error(
        "The server sees the password of your account at each sign-in. Choose another one here.",
      );
    }
    const isRepeat = this.sent?.step === step && this.sent.password === password;
    const vault = isRepeat && this.sent ? this.sent.vault : await createVault(password, key);
    this.sent = { step, password, vault };
    const answer = (await this.api.post(path, {
      ...way,
      password: vault.proof,
      newBackupCode: vault.backupProof,
      vault: vault.record,
    })) as { backupCode?: unknown };
    if (answer.backupCode !== null) {
      throw new Error("Your Ruvel server needs updating before it can encrypt notes.");
    }
    this.remember({ enabled: true, vault: vault.record });
    this.isLost = false;
    return vault;
  }
}
