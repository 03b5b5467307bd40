import type { ServerContext } from "../frame/context.ts";
import { findInvitation } from "../teams/invitations.ts";
import type { GoogleIdentity } from "./googleProvider.ts";
import { dropMailTokens } from "./mailTokens.ts";
import { endSessions } from "./sessions.ts";
import { clearUnconfirmedAccount } from "./takeover.ts";
import { areSignupsOpen, createUser, findUserByEmail, type UserRow } from "./users.ts";

/** Why a Google sign-in came to nothing, as the interface reads it from the address. */
export type GoogleError =
  "cancelled" | "expired" | "signups_closed" | "email_unverified" | "disconnected" | "failed";

interface Visit {
  lang: UserRow["lang"];
  invite: string;
}

/**
 * The account of somebody whom Google vouches for: by Google's own id, else by the e-mail address, which
 * connects the account, else a new one.
 */
export function accountForGoogle(
  server: ServerContext,
  identity: GoogleIdentity,
  { lang, invite }: Visit,
): { user: UserRow; created: boolean } | GoogleError {
  const { db, mails } = server;
  const known = db.prepare<[string], UserRow>("SELECT * FROM users WHERE google_sub = ?").get(identity.sub);
  if (known) {
    const update = "UPDATE users SET google_email = ?, lang = ? WHERE id = ?";
    db.prepare(update).run(identity.email || known.google_email, lang, known.id);
    return { user: known, created: false };
  }
  if (!identity.email || !identity.isEmailVerified) return "email_unverified";
  const connection = { google_sub: identity.sub, google_email: identity.email, lang };

  const sameAddress = findUserByEmail(server, identity.email);
  if (sameAddress) {
    // Of an account that never had a confirmed address somebody else may have made the choice.
    if (sameAddress.google_off && sameAddress.once_confirmed) return "disconnected";
    if (!sameAddress.email_verified || !sameAddress.once_confirmed) {
      // Where no mails are sent nobody can tell whose account it is, nor let a wronged owner in again.
      if (!mails.isOn) return "failed";
      // Somebody else may have registered the address first: their way in ends here.
      db.prepare("UPDATE users SET password_hash = NULL WHERE id = ?").run(sameAddress.id);
      endSessions(server, sameAddress.id);
      dropMailTokens(server, sameAddress.id);
      clearUnconfirmedAccount(server, sameAddress);
    }
    db.prepare(
      `UPDATE users SET google_sub = @google_sub, google_email = @google_email, lang = @lang,
         google_off = 0, email_verified = 1, once_confirmed = 1 WHERE id = @id`,
    ).run({ ...connection, id: sameAddress.id });
    return { user: sameAddress, created: false };
  }

  if (!areSignupsOpen(server) && !findInvitation(server, invite)) return "signups_closed";
  const name = [...(identity.name.trim() || identity.email.split("@")[0] || identity.email)]
    .slice(0, 80)
    .join("");
  const user = {
    name,
    email: identity.email,
    email_verified: 1,
    password_hash: null,
    ...connection,
  } as const;
  return { user: createUser(server, user), created: true };
}
