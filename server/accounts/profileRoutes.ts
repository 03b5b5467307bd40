/*
 * Lets signed-in people change their name, mail language, avatar, password and address. Each route
 * first asks requirePerson who is there; password and address changes also want the current
 * password. Checking that takes a hash, and other requests run meanwhile, so both routes look at
 * the sign-in again before they write. Their writes then go through in one transaction or not at
 * all.
 */
import { z } from "zod";
import type { PasswordChanged } from "../../src/api/contract/integrations.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { checkAgain, readJson } from "../frame/requests.ts";
import { keysOf } from "../integrations/integrations.ts";
import { tellTeams } from "../teams/membership.ts";
import { addressChangedMail } from "./accountMails.ts";
import { setAvatar } from "./avatars.ts";
import { dropMailTokens, sendConfirmation } from "./mailTokens.ts";
import { readAddress, readName } from "./names.ts";
import { askForAddress, dropNewAddress, setAddress } from "./newAddress.ts";
import { askerOf, hashSecret, isHashedSecret, requireGoodPassword } from "./passwords.ts";
import { endSessions, requirePerson } from "./sessions.ts";
import { limitTries } from "./tries.ts";
import { findUserByEmail, mailLanguage, setLanguage, type UserRow } from "./users.ts";

/**
 * One change at a time: a body with both a name and a lang matches the first shape, which drops
 * the lang.
 */
const profileBody = z.object({ name: z.string() }).or(z.object({ lang: mailLanguage }));

/** What people change of their own account. */
export function addProfileRoutes(app: App, server: ServerContext): void {
  const { db, mails, throttles } = server;

  // Tries are counted per account, not per sign-in. An account without a password gets
  // wrong_password too, after the same hashing work, since isHashedSecret answers false without a
  // hash.
  const requirePassword = async (request: Request, user: UserRow, password: string) => {
    const isRight = await limitTries(server, `password ${user.id}`, () =>
      isHashedSecret(server, password, user.password_hash, askerOf(server, request)),
    );
    if (!isRight) throw new ApiError("wrong_password");
  };

  app.patch("/api/auth/me", async (request) => {
    const { user } = requirePerson(server, request);
    throttles.take("profileChangesByPerson", user.id);
    const change = await readJson(request, profileBody);
    // Leaves before tellTeams: the teams are told of a new name, not of a new mail language.
    if ("lang" in change) {
      setLanguage(server, user.id, change.lang);
      return request.json({});
    }
    const name = readName(change.name);
    db.prepare("UPDATE users SET name = ? WHERE id = ?").run(name, user.id);
    tellTeams(server, user.id);
    return request.json({});
  });

  app.put("/api/auth/avatar", async (request) => {
    const { user } = requirePerson(server, request);
    throttles.take("profileChangesByPerson", user.id);
    const { avatar } = await readJson(request, z.object({ avatar: z.string().nullable() }));
    setAvatar(server, user.id, avatar);
    tellTeams(server, user.id);
    return request.json({});
  });

  app.post("/api/auth/password", async (request) => {
    const { user, sessionId } = requirePerson(server, request);
    const body = await readJson(request, z.object({ currentPassword: z.string(), newPassword: z.string() }));
    // The length is checked before any hashing, so a password that is too short costs no turn in
    // the line.
    requireGoodPassword(body.newPassword);
    await requirePassword(request, user, body.currentPassword);
    // Taken only after the current password proved right, so wrong tries use up none of these
    // changes.
    throttles.take("passwordChangesByPerson", user.id);
    const passwordHash = await hashSecret(server, body.newPassword, askerOf(server, request));
    // Hashing takes its time, in which a mailed link may have ended this sign-in and the old password.
    checkAgain(request);
    db.transaction(() => {
      db.prepare("UPDATE users SET password_hash = ? WHERE id = ?").run(passwordHash, user.id);
      // Whoever owns an address that was not confirmed yet has the last word on its account.
      if (user.email_verified) dropMailTokens(server, user.id, "reset");
      // A link to another address that was asked for under the old password must not move the
      // account later.
      dropNewAddress(server, user.id);
      // The sign-in that made the change stays; all others of this person end.
      endSessions(server, user.id, sessionId);
    })();
    return request.json({ keys: keysOf(server, user.id) } satisfies PasswordChanged);
  });

  app.post("/api/auth/email", async (request) => {
    const before = requirePerson(server, request).user;
    const body = await readJson(request, z.object({ email: z.string(), password: z.string() }));
    const email = readAddress(body.email);
    await requirePassword(request, before, body.password);
    // The check above took time. If the sign-in ended meanwhile, this answers signed_out; if it
    // survived a password change, the comparison of hashes below refuses the old password.
    const { user } = requirePerson(server, request);
    if (user.password_hash !== before.password_hash) throw new ApiError("wrong_password");
    if (email === user.email) return request.json({});
    throttles.take("addressChangesByPerson", user.id);
    if (findUserByEmail(server, email)) throw new ApiError("email_taken");
    if (mails.isOn) throttles.take("mailsToAddress", email);
    // The account keeps its address for now, so there is nothing to tell the teams yet.
    if (mails.isOn && user.email_verified) {
      db.transaction(() => askForAddress(server, user, email))();
      return request.json({});
    }
    db.transaction(() => {
      // Without mails nobody confirms an address: whoever owns this one may still come.
      const email_verified = mails.isOn ? 0 : 1;
      // With mails, an account that once confirmed an address keeps that mark while email_verified
      // falls to 0. Without mails it is the other way round: email_verified is 1 and
      // once_confirmed 0.
      const once_confirmed = mails.isOn ? user.once_confirmed : 0;
      setAddress(server, user, email, { email_verified, once_confirmed });
      // Has to come before sendConfirmation, or the new link would go with the old ones.
      dropMailTokens(server, user.id);
      if (!mails.isOn) return;
      sendConfirmation(server, { ...user, email });
      // Here user still holds the address from before, which is told of the change. If its
      // allowance is used up, the notice is left out and the change stands.
      if (throttles.takeIfFree("mailsToAddress", user.email)) mails.queue(addressChangedMail(user));
    })();
    tellTeams(server, user.id);
    return request.json({});
  });
}
