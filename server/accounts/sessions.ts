import type { Id, Ms } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { ApiError } from "../frame/apiError.ts";
import { day, hour } from "../frame/clock.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { bearerToken } from "../frame/requests.ts";
import { fingerprint, newToken } from "../frame/secrets.ts";
import { rememberPlace } from "./signInPlaces.ts";
import { findUser, type UserRow } from "./users.ts";

/** A sign-in ends after this time without use. */
export const longestSilence = 180 * day;

export interface SignedIn {
  user: UserRow;
  sessionId: Id;
}

/** Signs a person in and answers the token, which is kept nowhere here. */
export function openSession({ db, clock }: ServerContext, userId: Id): string {
  const token = newToken();
  const now = clock.now();
  db.prepare(
    "INSERT INTO sessions (id, token_hash, user, created_at, last_used_at) VALUES (?, ?, ?, ?, ?)",
  ).run(`ses_${randomTail(20)}`, fingerprint(token), userId, now, now);
  return token;
}

/**
 * Ends a person's sign-ins, except one, together with their streams, and those that were just under way. What
 * somebody who was in their account connected there ends, too.
 */
export function endSessions({ db, streams }: ServerContext, userId: Id, exceptId: Id = ""): void {
  const ended = db
    .prepare<[Id, Id], { id: Id }>("DELETE FROM sessions WHERE user = ? AND id <> ? RETURNING id")
    .all(userId, exceptId);
  for (const table of ["google_codes", "oauth_grants", "mcp_links"]) {
    db.prepare(`DELETE FROM ${table} WHERE user = ?`).run(userId);
  }
  streams.endSessions(ended.map(({ id }) => id));
}

/** On a full disk this fails, and reading goes on all the same. */
function noteUse(server: ServerContext, request: Request, session: { id: Id; user: Id }): void {
  const { db, clock } = server;
  try {
    db.prepare("UPDATE sessions SET last_used_at = ? WHERE id = ?").run(clock.now(), session.id);
    rememberPlace(server, request, session.user);
  } catch (error) {
    server.log.failure("noting the use of a sign-in", error);
  }
}

/** The signed-in person; a missing, unknown or ended token is the one thing answered with 401. */
export function requirePerson(server: ServerContext, request: Request): SignedIn {
  const { db, clock } = server;
  const token = bearerToken(request);
  const session =
    token &&
    db
      .prepare<[string], { id: Id; user: Id; last_used_at: Ms }>(
        "SELECT id, user, last_used_at FROM sessions WHERE token_hash = ?",
      )
      .get(fingerprint(token));
  const now = clock.now();
  const isTooOld = session && session.last_used_at < now - longestSilence && clock.isTrusted();
  if (!session || isTooOld) throw new ApiError("signed_out");
  // Written down once an hour: otherwise every read would be a write.
  if (session.last_used_at < now - hour) noteUse(server, request, session);
  const user = findUser(server, session.user);
  if (!user) throw new ApiError("signed_out");
  request.set("userId", user.id);
  request.set("checkAgain", () => void requirePerson(server, request));
  return { user, sessionId: session.id };
}

/** Whether a request that anybody may send comes from somebody signed in to this account. */
export function isSignedInAs(server: ServerContext, request: Request, userId: Id): boolean {
  try {
    return requirePerson(server, request).user.id === userId;
  } catch (error) {
    if (error instanceof ApiError) return false;
    throw error;
  }
}

/** For whatever sends mail to others, publishes, shares or costs money. */
export function requireConfirmedAddress(user: UserRow): void {
  if (!user.email_verified) throw new ApiError("email_unconfirmed");
}
