import { z } from "zod";
import type { Account, SignIn } from "../../src/api/contract/records.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { clientAddress, readJson } from "../frame/requests.ts";
import { findInvitation } from "../teams/invitations.ts";
import { dropMailTokens, findMailToken, sendConfirmation, sendPasswordLink } from "./mailTokens.ts";
import { readAddress, readName } from "./names.ts";
import { hashSecret, isHashedSecret, requireGoodPassword } from "./passwords.ts";
import { endSessions, openSession, requirePerson } from "./sessions.ts";
import { limitTries } from "./tries.ts";
import { accountOf, areSignupsOpen, createUser, findUser, findUserByEmail, type UserRow } from "./users.ts";

const signupBody = z.object({
  name: z.string(),
  email: z.string(),
  password: z.string(),
  inviteToken: z.string().nullish(),
});
/** The address is remembered to count wrong tries, so it must not be a book. */
const loginBody = z.object({ email: z.string().max(1000), password: z.string() });

export function signIn(server: ServerContext, user: UserRow): SignIn {
  return { token: openSession(server, user.id), ...accountOf(server, user) };
}

export function addSignInRoutes(app: App, server: ServerContext): void {
  const { db, mails } = server;

  app.post("/api/auth/signup", async (request) => {
    const body = await readJson(request, signupBody);
    const isWelcome = () =>
      areSignupsOpen(server) || findInvitation(server, body.inviteToken ?? "") !== undefined;
    if (!isWelcome()) throw new ApiError("signups_closed");
    const name = readName(body.name);
    const email = readAddress(body.email);
    requireGoodPassword(body.password);
    if (findUserByEmail(server, email)) throw new ApiError("email_taken");
    // Each one hashes a password, and everybody who signs in waits in the same line.
    server.throttles.take("signupsFromAddress", clientAddress(server, request));
    const passwordHash = await hashSecret(server, body.password);
    const answer = db.transaction(() => {
      // Somebody else may have become the first account while the password was hashed.
      if (!isWelcome()) throw new ApiError("signups_closed");
      const isVerified = mails.isOn ? 0 : 1;
      const user = createUser(server, {
        name,
        email,
        email_verified: isVerified,
        password_hash: passwordHash,
      });
      if (mails.isOn) sendConfirmation(server, user);
      return signIn(server, user);
    })();
    return request.json(answer);
  });

  app.post("/api/auth/login", async (request) => {
    const body = await readJson(request, loginBody);
    const email = body.email.trim().toLowerCase();
    const user = findUserByEmail(server, email);
    const isRight = await limitTries(server, request, `login ${email}`, () =>
      isHashedSecret(server, body.password, user?.password_hash),
    );
    // Read again: the password may have been changed while this one was checked.
    const present = user && findUser(server, user.id);
    if (!isRight || !present || present.password_hash !== user.password_hash) {
      throw new ApiError("wrong_credentials");
    }
    return request.json(signIn(server, present));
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
    server.throttles.take("mailsToAddress", email);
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
    const isKnown = () => findMailToken(server, token, "reset") !== undefined;
    if (!(await limitTries(server, request, "", isKnown))) throw new ApiError("link_expired");
    const passwordHash = await hashSecret(server, password);
    db.transaction(() => {
      const link = findMailToken(server, token, "reset");
      if (!link) throw new ApiError("link_expired");
      dropMailTokens(server, link.user, "reset");
      // Somebody else may have given their account this address before its owner confirmed it: their way
      // in through Google ends here, too.
      db.prepare(
        `UPDATE users SET password_hash = ?, email_verified = 1, once_confirmed = 1,
         google_sub = iif(email_verified, google_sub, NULL),
         google_email = iif(email_verified, google_email, NULL) WHERE id = ?`,
      ).run(passwordHash, link.user);
      endSessions(server, link.user);
    })();
    return request.json({});
  });

  app.post("/api/auth/verify", async (request) => {
    const { token } = await readJson(request, z.object({ token: z.string() }));
    const link = findMailToken(server, token, "verify");
    // A link that was used already stays good, since people open it twice.
    if (!(await limitTries(server, request, "", () => link !== undefined)) || !link) {
      throw new ApiError("link_expired");
    }
    const confirm = "UPDATE users SET email_verified = 1, once_confirmed = 1 WHERE id = ? AND email = ?";
    db.prepare(confirm).run(link.user, link.email);
    return request.json({});
  });

  app.post("/api/auth/verify/resend", (request) => {
    const { user } = requirePerson(server, request);
    if (!mails.isOn) throw new ApiError("no_email");
    if (!user.email_verified) {
      server.throttles.take("mailsToAddress", user.email);
      db.transaction(() => sendConfirmation(server, user))();
    }
    return request.json({});
  });
}
