import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Database } from "better-sqlite3";
import { createTransport, type Transporter } from "nodemailer";
import type { Ms } from "../../src/api/contract/records.ts";
import { type Clock, minute, second } from "./clock.ts";
import type { ServerKey } from "./secrets.ts";
import type { ServerLog } from "./serverLog.ts";
import type { Settings } from "./settings.ts";

export interface Mail {
  to: string;
  subject: string;
  text: string;
}

/** A mail in the folder that takes them in place of a mail server. */
export interface SentMail extends Mail {
  links: string[];
  sentAt: Ms;
}

interface WaitingMail {
  id: number;
  sealed: string;
  tries: number;
}

/** Pauses after the first and the second failed try; the third is the last. */
const pauses = [minute, 10 * minute];
const longestTry = 10 * second;
/** So that nobody's mail waits for all those before it. */
const sentAtOnce = 5;

/** Sends mails. Those that may take their time wait in the database, so that a restart loses none. */
export class Mails {
  /** Whether this server sends mail at all. */
  readonly isOn: boolean;
  readonly #folder: string;
  readonly #transport: Transporter | null;
  #round: Promise<void> | null = null;

  constructor(
    private readonly settings: Settings,
    private readonly db: Database,
    private readonly clock: Clock,
    private readonly serverKey: ServerKey,
    private readonly log: ServerLog,
  ) {
    this.isOn = settings.mail !== "";
    this.#folder = join(settings.dataFolder, "mail");
    this.#transport = /^smtps?:/.test(settings.mail)
      ? createTransport({ url: settings.mail, connectionTimeout: longestTry, socketTimeout: longestTry })
      : null;
  }

  /** Stores a mail for sending; works inside a transaction, too. */
  queue(mail: Mail): void {
    if (!this.isOn) return;
    const insert = this.db.prepare("INSERT INTO mails (sealed, next_try_at) VALUES (?, ?)");
    insert.run(this.serverKey.seal(JSON.stringify(mail)), this.clock.now());
  }

  /** Sends a mail while somebody waits; answers whether it went out. */
  async sendNow(mail: Mail): Promise<boolean> {
    if (!this.isOn) return false;
    let timer: NodeJS.Timeout | undefined;
    const tooLong = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new Error("The mail server took too long.")), longestTry);
    });
    try {
      await Promise.race([this.#send(mail), tooLong]);
      return true;
    } catch (error) {
      this.log.failure("sending a mail", error);
      return false;
    } finally {
      clearTimeout(timer);
    }
  }

  /** Sends the stored mails that are due; resolves when all of them were tried. */
  async deliverWaiting(): Promise<void> {
    // A round under way may have begun before the mail that this caller means.
    await this.#round;
    this.#round ??= this.#deliverDue()
      .catch((error) => this.log.failure("sending the stored mails", error))
      .finally(() => {
        this.#round = null;
      });
    await this.#round;
  }

  async #deliverDue(): Promise<void> {
    const due = this.db
      .prepare<object, WaitingMail>(
        // Further away than any pause a time was noted before the clock was set back.
        `SELECT id, sealed, tries FROM mails
         WHERE tries = 0 OR next_try_at NOT BETWEEN @now + 1 AND @now + @pause ORDER BY id LIMIT 100`,
      )
      .all({ now: this.clock.now(), pause: Math.max(...pauses) });
    // All take from the same list.
    const next = due.values();
    const sendOneByOne = async () => {
      for (const mail of next) await this.#deliver(mail);
    };
    await Promise.all(Array.from({ length: sentAtOnce }, sendOneByOne));
  }

  async #deliver({ id, sealed, tries }: WaitingMail): Promise<void> {
    if (!this.db.open) return;
    const text = this.serverKey.open(sealed);
    const isSent = text === null || (await this.sendNow(JSON.parse(text) as Mail));
    if (!this.db.open) return;
    const pause = pauses[tries];
    if (isSent || pause === undefined) {
      this.db.prepare("DELETE FROM mails WHERE id = ?").run(id);
    } else {
      const postpone = this.db.prepare("UPDATE mails SET tries = tries + 1, next_try_at = ? WHERE id = ?");
      postpone.run(this.clock.now() + pause, id);
    }
  }

  async #send(mail: Mail): Promise<void> {
    if (this.#transport) {
      const from = this.settings.mailFrom || `Ruvel <no-reply@${new URL(this.settings.publicUrl).hostname}>`;
      await this.#transport.sendMail({ from, ...mail });
      return;
    }
    mkdirSync(this.#folder, { recursive: true });
    const links = mail.text.match(/https?:\/\/\S+/g) ?? [];
    const sent: SentMail = { ...mail, links, sentAt: this.clock.now() };
    const number = String(readdirSync(this.#folder).length + 1).padStart(6, "0");
    writeFileSync(join(this.#folder, `${number}.json`), JSON.stringify(sent, null, 2));
  }

  /** The mails in the folder, oldest first. */
  sentToFolder(): SentMail[] {
    mkdirSync(this.#folder, { recursive: true });
    const names = readdirSync(this.#folder).sort();
    return names.map((name) => JSON.parse(readFileSync(join(this.#folder, name), "utf8")) as SentMail);
  }

  emptyFolder(): void {
    rmSync(this.#folder, { recursive: true, force: true });
  }
}
