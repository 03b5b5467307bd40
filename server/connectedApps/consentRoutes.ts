import { z } from "zod";
import type { AppDescription, ConnectedApp } from "../../src/api/contract/connectedApps.ts";
import { requireConfirmedAddress, requirePerson } from "../accounts/sessions.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { fingerprint, newToken } from "../frame/secrets.ts";
import { mcpPath } from "./appAccess.ts";
import { nameRedirect, requireClient } from "./clients.ts";
import { endGrant, openGrant } from "./grants.ts";
import { isOwnResource } from "./signInAppRoutes.ts";

/** Whatever the app put into the address of the consent page comes along. */
const decisionBody = z.object({
  client_id: z.string().default(""),
  redirect_uri: z.string().default(""),
  response_type: z.string().default(""),
  state: z.string().optional(),
  code_challenge: z.string().default(""),
  code_challenge_method: z.string().default(""),
  resource: z.string().optional(),
  approve: z.boolean(),
  notesKey: z
    .string()
    .regex(/^[A-Za-z0-9+/]{43}=$/)
    .optional(),
});
type Decision = z.output<typeof decisionBody>;

/** Why the app gets nothing; null when it may. */
function refusal(server: ServerContext, decision: Decision): string | null {
  if (decision.response_type !== "code") return "unsupported_response_type";
  const isProvable =
    decision.code_challenge_method === "S256" && /^[A-Za-z0-9_-]{43}$/.test(decision.code_challenge);
  if (!isProvable) return "invalid_request";
  if (!isOwnResource(server, decision.resource)) return "invalid_target";
  return decision.approve ? null : "access_denied";
}

/** What people decide about apps, and take back. */
export function addConsentRoutes(app: App, server: ServerContext): void {
  const { db, settings } = server;

  app.get("/api/oauth/client", (request) => {
    requirePerson(server, request);
    const redirectUri = request.req.query("redirect_uri") ?? "";
    const { name } = requireClient(server, request.req.query("client_id") ?? "", redirectUri);
    const answer: AppDescription = { name, redirectHost: nameRedirect(redirectUri) };
    return request.json(answer);
  });

  app.post("/api/oauth/authorize", async (request) => {
    const { user } = requirePerson(server, request);
    requireConfirmedAddress(user);
    const decision = await readJson(request, decisionBody);
    const { redirect_uri: redirectUri, code_challenge: challenge, notesKey = null, state } = decision;
    const client = requireClient(server, decision.client_id, redirectUri);
    const error = refusal(server, decision);
    const back = new URL(redirectUri);
    if (error) back.searchParams.set("error", error);
    else {
      const consent = { userId: user.id, clientId: client.id, challenge, redirectUri, notesKey };
      back.searchParams.set("code", openGrant(server, consent));
    }
    if (state !== undefined) back.searchParams.set("state", state);
    return request.json({ redirect: back.href });
  });

  app.get("/api/oauth/grants", (request) => {
    const { user } = requirePerson(server, request);
    const apps = db
      .prepare<[string], Omit<ConnectedApp, "encryptedNotes"> & { encryptedNotes: 0 | 1 }>(
        `SELECT oauth_grants.id, name, notes_key IS NOT NULL AS encryptedNotes
         FROM oauth_grants JOIN oauth_clients ON oauth_clients.id = client
         WHERE user = ? AND connected_at IS NOT NULL ORDER BY connected_at, oauth_grants.rowid`,
      )
      .all(user.id)
      .map((one): ConnectedApp => ({ ...one, encryptedNotes: one.encryptedNotes === 1 }));
    return request.json({ apps });
  });

  app.delete("/api/oauth/grants/:id", (request) => {
    const { user } = requirePerson(server, request);
    const id = pathPart(request, "id");
    const isOwn = db.prepare("SELECT 1 FROM oauth_grants WHERE id = ? AND user = ?").get(id, user.id);
    if (isOwn) endGrant(server, id);
    return request.json({});
  });

  app.get("/api/mcp-token", (request) => {
    const { user } = requirePerson(server, request);
    const link = db.prepare("SELECT 1 FROM mcp_links WHERE user = ?").get(user.id);
    return request.json({ active: link !== undefined });
  });

  app.post("/api/mcp-token", (request) => {
    const { user } = requirePerson(server, request);
    requireConfirmedAddress(user);
    const secret = newToken();
    db.prepare(
      `INSERT INTO mcp_links (user, token_hash) VALUES (?, ?)
       ON CONFLICT DO UPDATE SET token_hash = excluded.token_hash`,
    ).run(user.id, fingerprint(secret));
    return request.json({ url: `${settings.publicUrl}${mcpPath}/${secret}` });
  });

  app.delete("/api/mcp-token", (request) => {
    const { user } = requirePerson(server, request);
    db.prepare("DELETE FROM mcp_links WHERE user = ?").run(user.id);
    return request.json({});
  });
}
