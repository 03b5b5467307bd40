import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import { addressAskedForMail } from "./accountMails.ts";
import { type MailToken, sendNewAddressLink } from "./mailTokens.ts";
import { type UserRow, whileAddressIsFree } from "./users.ts";

/*
 * A confirmed account keeps its address until the link that went to the new one comes back from somebody who is
 * signed in to it: whoever owns a mistyped address could ask for a password there and own everything. Until
 * then the new address stands in that link alone.
 */

/** Gives an account another address at once, with the invitations to pages that came to the one before. */
export function setAddress(
  { db }: ServerContext,
  { id, email: before, email_verified }: UserRow,
  email: string,
  state: Pick<UserRow, "email_verified" | "once_confirmed">,
): void {
  whileAddressIsFree(() =>
    db
      .prepare(
        `UPDATE users SET email = @email, email_verified = @email_verified, once_confirmed = @once_confirmed
         WHERE id = @id`,
      )
      .run({ ...state, email, id }),
  );
  if (!email_verified) return;
  db.prepare(
    `INSERT INTO page_people (team, page, email, role, mailed, added_at)
       SELECT team, page, ?, role, mailed, added_at FROM page_people WHERE email = ?
     ON CONFLICT DO UPDATE SET role = excluded.role WHERE role <> 'edit' AND excluded.role <> 'view'`,
  ).run(email, before);
  db.prepare("DELETE FROM page_people WHERE email = ?").run(before);
}

/** Mails the link that brings a confirmed account its new address; an earlier one ends. */
export function askForAddress(server: ServerContext, user: UserRow, email: string): void {
  dropNewAddress(server, user.id);
  sendNewAddressLink(server, { ...user, email });
  server.mails.queue(addressAskedForMail(user));
}

/** Ends that link. */
export function dropNewAddress({ db }: ServerContext, userId: Id): void {
  db.prepare(
    `DELETE FROM mail_tokens WHERE user = @userId AND purpose = 'verify'
       AND email <> (SELECT email FROM users WHERE id = @userId)`,
  ).run({ userId });
}

/** Follows that link. It stays good for whoever opens it twice; all that went to the address before end. */
export function takeNewAddress(server: ServerContext, user: UserRow, { email }: MailToken): void {
  setAddress(server, user, email, { email_verified: 1, once_confirmed: 1 });
  server.db
    .prepare("DELETE FROM mail_tokens WHERE user = ? AND (purpose <> 'verify' OR email <> ?)")
    .run(user.id, email);
}
