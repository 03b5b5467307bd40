import { createHash } from "node:crypto";
import type { Id, Ms } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { day, hour, second } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import { fingerprint, isSameSecret, newToken, openWith, sealWith } from "../frame/secrets.ts";

/*
 * What a person allowed an app. Its codes and tokens have two halves: the first proves the app, the second opens
 * the person's notes key, which lies here sealed. That half is kept nowhere, so that only a request of the very
 * app can open encrypted notes.
 */

const codeLife = 60 * second;
export const accessLife = hour;
const refreshLife = 90 * day;

type TokenKind = "code" | "access" | "refresh";

interface TokenRow {
  token_hash: string;
  grant_id: Id;
  challenge: string | null;
  redirect_uri: string | null;
  used_at: Ms | null;
  user: Id;
  client: Id;
  client_name: string;
  notes_key: string | null;
}

export interface AppTokens {
  access: string;
  refresh: string;
}

const openingHalf = (token: string): string => token.split(".")[1] ?? "";
const sealNotesKey = (notesKey: string | null, half: string): string | null =>
  notesKey === null ? null : sealWith(Buffer.from(half, "base64url"), notesKey);

/** The notes key that a person gave the app along, in base64. */
export function notesKeyOf(token: string, { notes_key }: Pick<TokenRow, "notes_key">): string | null {
  return notes_key === null ? null : openWith(Buffer.from(openingHalf(token), "base64url"), notes_key);
}

export function findToken(
  { db, clock }: ServerContext,
  token: string,
  kind: TokenKind,
): TokenRow | undefined {
  return db
    .prepare<[string, TokenKind, Ms], TokenRow>(
      `SELECT token_hash, grant_id, challenge, redirect_uri, used_at, user, client,
         oauth_clients.name AS client_name, notes_key
       FROM oauth_tokens JOIN oauth_grants ON oauth_grants.id = grant_id
         JOIN oauth_clients ON oauth_clients.id = client
       WHERE token_hash = ? AND kind = ? AND expires_at > ?`,
    )
    .get(fingerprint(token), kind, clock.now());
}

interface NewToken {
  grantId: Id;
  kind: TokenKind;
  life: Ms;
  half: string;
  challenge?: string;
  redirectUri?: string;
}

function addToken({ db, clock }: ServerContext, wish: NewToken): string {
  const { grantId, kind, life, half, challenge = null, redirectUri = null } = wish;
  const token = `${newToken()}.${half}`;
  db.prepare(
    `INSERT INTO oauth_tokens (token_hash, grant_id, kind, challenge, redirect_uri, expires_at)
     VALUES (?, ?, ?, ?, ?, ?)`,
  ).run(fingerprint(token), grantId, kind, challenge, redirectUri, clock.now() + life);
  return token;
}

const addTokens = (server: ServerContext, grantId: Id, half: string): AppTokens => ({
  access: addToken(server, { grantId, half, kind: "access", life: accessLife }),
  refresh: addToken(server, { grantId, half, kind: "refresh", life: refreshLife }),
});

export interface Consent {
  userId: Id;
  clientId: Id;
  challenge: string;
  redirectUri: string;
  /** In base64, when the app may open encrypted notes, too. */
  notesKey: string | null;
}

/** Notes that a person allows an app, and answers the code with which it comes for its tokens. */
export function openGrant(server: ServerContext, consent: Consent): string {
  const { db, clock } = server;
  const { userId, clientId, challenge, redirectUri, notesKey } = consent;
  const grantId = `grant_${randomTail(20)}`;
  const half = newToken();
  return db.transaction(() => {
    db.prepare(
      "INSERT INTO oauth_grants (id, user, client, notes_key, created_at) VALUES (?, ?, ?, ?, ?)",
    ).run(grantId, userId, clientId, sealNotesKey(notesKey, half), clock.now());
    return addToken(server, { grantId, half, kind: "code", life: codeLife, challenge, redirectUri });
  })();
}

export function endGrant({ db }: ServerContext, grantId: Id): void {
  db.prepare("DELETE FROM oauth_grants WHERE id = ?").run(grantId);
}

/** Marks a code or a refresh token as used. One that was used before is in the wrong hands: the grant ends. */
function spend(server: ServerContext, token: TokenRow): boolean {
  if (token.used_at !== null) {
    endGrant(server, token.grant_id);
    return false;
  }
  const use = "UPDATE oauth_tokens SET used_at = ? WHERE token_hash = ?";
  server.db.prepare(use).run(server.clock.now(), token.token_hash);
  return true;
}

export interface CodeExchange {
  code: string;
  clientId: string;
  /** Newer apps leave it out. */
  redirectUri: string | null;
  verifier: string;
}

/** The first tokens of an app; null when its code is not good. */
export function exchangeCode(server: ServerContext, exchange: CodeExchange): AppTokens | null {
  const { db, clock } = server;
  const { code, clientId, redirectUri, verifier } = exchange;
  return db.transaction(() => {
    const token = findToken(server, code, "code");
    const proof = createHash("sha256").update(verifier).digest("base64url");
    const isMeant =
      token?.client === clientId &&
      (redirectUri === null || redirectUri === token.redirect_uri) &&
      isSameSecret(proof, token.challenge ?? "");
    if (!token || !isMeant || !spend(server, token)) return null;
    // The code went through the address bar and stays in the browser's history: from here on it opens nothing.
    const half = newToken();
    db.prepare("UPDATE oauth_grants SET notes_key = ?, connected_at = ? WHERE id = ?").run(
      sealNotesKey(notesKeyOf(code, token), half),
      clock.now(),
      token.grant_id,
    );
    // An app that is connected again has lost what it held before.
    db.prepare("DELETE FROM oauth_grants WHERE user = ? AND client = ? AND id <> ?").run(
      token.user,
      token.client,
      token.grant_id,
    );
    return addTokens(server, token.grant_id, half);
  })();
}

/** New tokens for an app that comes with its refresh token; null when that is not good. */
export function refreshTokens(server: ServerContext, refresh: string, clientId: string): AppTokens | null {
  return server.db.transaction(() => {
    const token = findToken(server, refresh, "refresh");
    if (token?.client !== clientId || !spend(server, token)) return null;
    return addTokens(server, token.grant_id, openingHalf(refresh));
  })();
}

/** Ends what an app says it no longer needs: with the refresh token everything. */
export function revokeToken(server: ServerContext, token: string): void {
  const refresh = findToken(server, token, "refresh");
  if (refresh) endGrant(server, refresh.grant_id);
  else server.db.prepare("DELETE FROM oauth_tokens WHERE token_hash = ?").run(fingerprint(token));
}
