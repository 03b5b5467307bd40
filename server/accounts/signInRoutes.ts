import { z } from "zod";
import type { PasswordChanged } from "../../src/api/contract/integrations.ts";
import type { Account, SignIn } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, Request, ServerContext } from "../frame/context.ts";
import { clientAddress, readJson } from "../frame/requests.ts";
import { keysOf } from "../integrations/integrations.ts";
import { findInvitation } from "../teams/invitations.ts";
import { tellTeams } from "../teams/membership.ts";
import { dropMailTokens, requireMailToken, sendConfirmation, sendPasswordLink } from "./mailTokens.ts";
import { readAddress, readName } from "./names.ts";
import { dropNewAddress, takeNewAddress } from "./newAddress.ts";
import { askerOf, hashSecret, isPasswordPaused, requireGoodPassword } from "./passwords.ts";
import { endSessions, isSignedInAs, openSession, requirePerson } from "./sessions.ts";
import { rememberPlace } from "./signInPlaces.ts";
import { clearUnconfirmedAccount } from "./takeover.ts";
import { isRightPassword } from "./tries.ts";
import {
  accountOf,
  areSignupsOpen,
  createUser,
  findUser,
  findUserByEmail,
  mailLanguage,
  setLanguage,
  type UserRow,
} from "./users.ts";

const signupBody = z.object({
  name: z.string(),
  email: z.string(),
  password: z.string(),
  inviteToken: z.string().nullish(),
  lang: mailLanguage.default("en"),
});
/** The address is remembered to count wrong tries, so it must not be a book. */
const loginBody = z.object({
  email: z.string().max(1000),
  password: z.string(),
  lang: mailLanguage.optional(),
});

export function signIn(server: ServerContext, request: Request, user: UserRow): SignIn {
  rememberPlace(server, request, user.id);
  return { token: openSession(server, user.id), ...accountOf(server, user) };
}

export function addSignInRoutes(app: App, server: ServerContext): void {
  const { db, mails, throttles } = server;

  /** What a mailed link stands for. Only wrong ones count as tries, so that a right one always works. */
  app.post("/api/auth/signup", async (request) => {
    // Before anything else: the answers tell which addresses have accounts.
    const address = clientAddress(server, request);
    throttles.takeAll([
      ["signupsFromAddress", address],
      ["signupsInDayFromAddress", address],
    ]);
    const body = await readJson(request, signupBody);
    const isWelcome = () =>
      areSignupsOpen(server) || findInvitation(server, body.inviteToken ?? "") !== undefined;
    if (!isWelcome()) throw new ApiError("signups_closed");
    const name = readName(body.name);
    const email = readAddress(body.email);
    requireGoodPassword(body.password);
    if (findUserByEmail(server, email)) throw new ApiError("email_taken");
    const passwordHash = await hashSecret(server, body.password, askerOf(server, request));
    const answer = db.transaction(() => {
      // Somebody else may have become the first account while the password was hashed.
      if (!isWelcome()) throw new ApiError("signups_closed");
      const isVerified = mails.isOn ? 0 : 1;
      const user = createUser(server, {
        name,
        email,
        email_verified: isVerified,
        once_confirmed: 0,
        password_hash: passwordHash,
        lang: body.lang,
      });
      // Nobody is kept from an account by the mails that others had sent to their address: they ask for
      // this one again.
      if (mails.isOn && throttles.takeIfFree("mailsToAddress", email)) sendConfirmation(server, user);
      return signIn(server, request, user);
    })();
    return request.json(answer);
  });

  app.post("/api/auth/login", async (request) => {
    const body = await readJson(request, loginBody);
    const email = body.email.trim().toLowerCase();
    const user = findUserByEmail(server, email);
    const isRight = await isRightPassword(server, request, { email, password: body.password }, user);
    // Read again: the password may have been changed while this one was checked.
    const present = user && findUser(server, user.id);
    if (!isRight || !present || present.password_hash !== user.password_hash) {
      throw new ApiError("wrong_credentials");
    }
    if (isPasswordPaused(present.password_hash)) throw new ApiError("password_paused");
    if (body.lang) setLanguage(server, present.id, body.lang);
    return request.json(signIn(server, request, present));
  });

  app.post("/api/auth/logout", (request) => {
    const { sessionId } = requirePerson(server, request);
    db.prepare("DELETE FROM sessions WHERE id = ?").run(sessionId);
    server.streams.endSessions([sessionId]);
    return request.json({});
  });

  app.get("/api/auth/me", (request) => {
    const answer: Account = accountOf(server, requirePerson(server, request).user);
    return request.json(answer);
  });

  app.post("/api/auth/forgot", async (request) => {
    const email = readAddress((await readJson(request, z.object({ email: z.string() }))).email);
    const address = clientAddress(server, request);
    throttles.takeAll([
      ["lookupsFromAddress", address],
      ["passwordLinksAskedFor", `${address} ${email}`],
    ]);
    // After the answer, which therefore takes equally long whether or not there is such an account.
    setImmediate(() => {
      try {
        const user = mails.isOn && findUserByEmail(server, email);
        if (user) db.transaction(() => sendPasswordLink(server, user))();
      } catch (error) {
        server.log.failure("mailing a password link", error);
      }
    });
    return request.json({ emailEnabled: mails.isOn });
  });

  app.post("/api/auth/reset", async (request) => {
    const { token, password } = await readJson(
      request,
      z.object({ token: z.string(), password: z.string() }),
    );
    requireGoodPassword(password);
    requireMailToken(server, request, token, "reset");
    const passwordHash = await hashSecret(server, password, askerOf(server, request));
    const keys = db.transaction(() => {
      const link = requireMailToken(server, request, token, "reset");
      const user = findUser(server, link.user);
      if (!user) throw new ApiError("link_expired");
      clearUnconfirmedAccount(server, user);
      dropMailTokens(server, user.id, "reset");
      dropNewAddress(server, user.id);
      // Somebody else may have given their account this address before its owner confirmed it: their way
      // in through Google ends here, too.
      db.prepare(
        `UPDATE users SET password_hash = ?, email_verified = 1, once_confirmed = 1,
         google_sub = iif(email_verified, google_sub, NULL),
         google_email = iif(email_verified, google_email, NULL) WHERE id = ?`,
      ).run(passwordHash, user.id);
      endSessions(server, user.id);
      // Whoever reads the person's mail here is the person, also while others guess the password.
      rememberPlace(server, request, user.id);
      return keysOf(server, user.id);
    })();
    return request.json({ keys } satisfies PasswordChanged);
  });

  app.post("/api/auth/verify", async (request) => {
    const { token } = await readJson(request, z.object({ token: z.string() }));
    // A link that was used already stays good, since people open it twice.
    const link = requireMailToken(server, request, token, "verify");
    const user = findUser(server, link.user);
    if (user && user.email !== link.email) {
      if (!isSignedInAs(server, request, user.id)) throw new ApiError("not_your_link");
      db.transaction(() => takeNewAddress(server, user, link))();
      tellTeams(server, user.id);
      return request.json({});
    }
    const confirm = `UPDATE users SET email_verified = 1, once_confirmed = 1
      WHERE id = ? AND email = ? AND email_verified = 0`;
    if (db.prepare(confirm).run(link.user, link.email).changes > 0) tellTeams(server, link.user);
    return request.json({});
  });

  app.post("/api/auth/verify/resend", (request) => {
    const { user } = requirePerson(server, request);
    if (!mails.isOn) throw new ApiError("no_email");
    if (!user.email_verified) {
      throttles.take("mailsToAddress", user.email);
      db.transaction(() => sendConfirmation(server, user))();
    }
    return request.json({});
  });
}
