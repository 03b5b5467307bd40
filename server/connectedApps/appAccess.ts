import type { Id, TeamRecord } from "../../src/api/contract/records.ts";
import { findUser, type UserRow } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { bearerToken, pathPart } from "../frame/requests.ts";
import { fingerprint } from "../frame/secrets.ts";
import { teamSummaries } from "../teams/teamRecords.ts";
import { findToken, notesKeyOf } from "./grants.ts";

/** An app outside that works for somebody, and what it may do. */
export interface AppAccess {
  /** Whom it works for. */
  user: UserRow;
  /** As it calls itself; empty for whoever comes by the person's own link. */
  appName: string;
  /**
   * The workspaces that it reaches now, in the person's order. `canWrite` holds for it as for them. Encrypted ones
   * are there only with `notesKey`.
   */
  teams: TeamRecord[];
  /** The person's notes key, 32 bytes in base64, when they gave it along. It must never be kept. */
  notesKey: string | null;
  /** Names the grant or link for throttles. */
  key: string;
}

type Holder = Omit<AppAccess, "user" | "teams"> & { userId: Id };

/** Where apps learn how to sign in. */
export const resourceMetadata = "/.well-known/oauth-protected-resource";
export const mcpPath = "/api/mcp";

function findHolder(server: ServerContext, request: Request): Holder | null {
  const secret = pathPart(request, "secret");
  if (secret) {
    const userId = server.db
      .prepare<[string], Id>("SELECT user FROM mcp_links WHERE token_hash = ?")
      .pluck()
      .get(fingerprint(secret));
    return userId ? { userId, appName: "", notesKey: null, key: `link ${userId}` } : null;
  }
  const token = bearerToken(request);
  const found = token && findToken(server, token, "access");
  if (!token || !found) return null;
  const { user, client_name, grant_id } = found;
  return { userId: user, appName: client_name, notesKey: notesKeyOf(token, found), key: grant_id };
}

function readAccess(server: ServerContext, request: Request): AppAccess {
  const holder = findHolder(server, request);
  const user = holder && findUser(server, holder.userId);
  if (!holder || !user) {
    const metadata = `${server.settings.publicUrl}${resourceMetadata}${mcpPath}`;
    request.env.outgoing.setHeader("WWW-Authenticate", `Bearer resource_metadata="${metadata}"`);
    throw new ApiError("signed_out");
  }
  const { appName, notesKey, key } = holder;
  const teams = teamSummaries(server, user.id).filter((team) => !team.encrypted || notesKey !== null);
  return { user, appName, notesKey, key, teams };
}

/**
 * The app that asks, by its access token, or by the secret of a personal link in the path (`:secret`). Without
 * either the answer is a 401 that tells apps where to sign in. What comes back tells what the app may do now:
 * a body takes as long as its sender likes, and the person may have lost a workspace since the request began.
 */
export function requireApp(server: ServerContext, request: Request): () => AppAccess {
  const { user, key } = readAccess(server, request);
  request.set("userId", user.id);
  request.set("checkAgain", () => void readAccess(server, request));
  server.throttles.take("callsByApp", key);
  return () => readAccess(server, request);
}
