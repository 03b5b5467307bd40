import type { Id, Ms } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import { day, hour } from "../frame/clock.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { clientAddress } from "../frame/requests.ts";
import { fingerprint, newToken } from "../frame/secrets.ts";
import { confirmationMail, newAddressMail, passwordMail } from "./accountMails.ts";
import type { UserRow } from "./users.ts";

const lives = { verify: 7 * day, reset: hour };
type Purpose = keyof typeof lives;

export interface MailToken {
  user: Id;
  /** The address that the link went to. */
  email: string;
}

function makeLink({ db, clock, settings }: ServerContext, user: UserRow, purpose: Purpose): string {
  const token = newToken();
  db.prepare(
    "INSERT INTO mail_tokens (token_hash, user, purpose, email, expires_at) VALUES (?, ?, ?, ?, ?)",
  ).run(fingerprint(token), user.id, purpose, user.email, clock.now() + lives[purpose]);
  return `${settings.publicUrl}/?${purpose}=${token}`;
}

/** A link that sets a new password, for whoever can hand it over without a mail. */
export const newPasswordLink = (server: ServerContext, user: UserRow): string =>
  makeLink(server, user, "reset");

/** Mails a link that confirms the account's present address. */
export function sendConfirmation(server: ServerContext, user: UserRow): void {
  server.mails.queue(confirmationMail(user, makeLink(server, user, "verify")));
}

/** Mails a link that gives the account the address which stands in `user`. */
export function sendNewAddressLink(server: ServerContext, user: UserRow): void {
  server.mails.queue(newAddressMail(user, makeLink(server, user, "verify")));
}

/**
 * Mails a link that sets a new password. Beyond the limit that is needless while an earlier one works, whoever
 * asked for it; without any, somebody who changed the password could keep the account's owner out.
 */
export function sendPasswordLink(server: ServerContext, user: UserRow): void {
  const findLink = "SELECT 1 FROM mail_tokens WHERE user = ? AND purpose = 'reset' AND expires_at > ?";
  const isFree = server.throttles.takeIfFree("passwordLinksToAddress", user.email);
  if (!isFree && server.db.prepare(findLink).get(user.id, server.clock.now())) return;
  server.mails.queue(passwordMail(user, makeLink(server, user, "reset")));
}

/** What a link that came back stands for, while it holds. Nobody may try many. */
export function requireMailToken(
  server: ServerContext,
  request: Request,
  token: string,
  purpose: Purpose,
): MailToken {
  const { db, clock, throttles } = server;
  const link = db
    .prepare<[string, Purpose, Ms], MailToken>(
      "SELECT user, email FROM mail_tokens WHERE token_hash = ? AND purpose = ? AND expires_at > ?",
    )
    .get(fingerprint(token), purpose, clock.now());
  if (link) return link;
  throttles.take("triesFromAddress", clientAddress(server, request));
  throw new ApiError("link_expired");
}

/** Ends all links that were mailed to an account, or those of one kind. */
export function dropMailTokens({ db }: ServerContext, userId: Id, purpose: Purpose | "%" = "%"): void {
  db.prepare("DELETE FROM mail_tokens WHERE user = ? AND purpose LIKE ?").run(userId, purpose);
}
