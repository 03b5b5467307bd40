import { z } from "zod";
import { isRedirectAddress } from "../../src/api/redirectAddress.ts";
import { second } from "../frame/clock.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { clientAddress, readForm, readJson } from "../frame/requests.ts";
import { mcpPath, resourceMetadata } from "./appAccess.ts";
import { addClient } from "./clients.ts";
import { type AppTokens, accessLife, exchangeCode, refreshTokens, revokeToken } from "./grants.ts";

const registrationBody = z.object({
  client_name: z.string().default(""),
  redirect_uris: z.array(z.string().max(1000)).max(10).default([]),
});

/** Apps read failures in a form of their own. */
const failure = (error: string, description: string) =>
  Response.json({ error, error_description: description }, { status: 400 });

/** How apps find the way in, register themselves and get their tokens; all of it without anybody signed in. */
export function addSignInAppRoutes(app: App, server: ServerContext): void {
  const { publicUrl } = server.settings;

  const resource = {
    resource: publicUrl + mcpPath,
    authorization_servers: [publicUrl],
    bearer_methods_supported: ["header"],
    resource_name: "Ruvel",
  };
  for (const path of [resourceMetadata, resourceMetadata + mcpPath]) {
    app.get(path, (request) => request.json(resource));
  }

  app.get("/.well-known/oauth-authorization-server", (request) =>
    request.json({
      issuer: publicUrl,
      authorization_endpoint: `${publicUrl}/oauth/authorize`,
      token_endpoint: `${publicUrl}/api/oauth/token`,
      registration_endpoint: `${publicUrl}/api/oauth/register`,
      revocation_endpoint: `${publicUrl}/api/oauth/revoke`,
      response_types_supported: ["code"],
      grant_types_supported: ["authorization_code", "refresh_token"],
      code_challenge_methods_supported: ["S256"],
      token_endpoint_auth_methods_supported: ["none"],
      revocation_endpoint_auth_methods_supported: ["none"],
    }),
  );

  app.post("/api/oauth/register", async (request) => {
    const address = clientAddress(server, request);
    server.throttles.takeAll([
      ["lookupsFromAddress", address],
      ["appsInDayFromAddress", address],
    ]);
    const { client_name, redirect_uris } = await readJson(request, registrationBody);
    if (redirect_uris.length === 0 || !redirect_uris.every(isRedirectAddress)) {
      return failure("invalid_redirect_uri", "Addresses must be https, on this computer, or an app's own.");
    }
    server.disk.requireRoom();
    const name = readAppName(client_name);
    return request.json(
      {
        client_id: addClient(server, name, redirect_uris),
        client_id_issued_at: Math.floor(server.clock.now() / second),
        client_name: name,
        redirect_uris,
        grant_types: ["authorization_code", "refresh_token"],
        response_types: ["code"],
        token_endpoint_auth_method: "none",
      },
      201,
    );
  });

  app.post("/api/oauth/token", async (request) => {
    const form = await readForm(request);
    const field = (name: string) => form.get(name) ?? "";
    if (!isOwnResource(server, form.get("resource"))) {
      return failure("invalid_target", "This server gives no access to that address.");
    }
    let tokens: AppTokens | null = null;
    switch (field("grant_type")) {
      case "authorization_code":
        tokens = exchangeCode(server, {
          code: field("code"),
          clientId: field("client_id"),
          redirectUri: form.get("redirect_uri"),
          verifier: field("code_verifier"),
        });
        break;
      case "refresh_token":
        tokens = refreshTokens(server, field("refresh_token"), field("client_id"));
        break;
      default:
        return failure("unsupported_grant_type", "Only codes and refresh tokens are taken.");
    }
    if (!tokens) return failure("invalid_grant", "That has ended or was used already. Sign in again.");
    return request.json({
      access_token: tokens.access,
      token_type: "Bearer",
      expires_in: accessLife / second,
      refresh_token: tokens.refresh,
    });
  });

  app.post("/api/oauth/revoke", async (request) => {
    revokeToken(server, (await readForm(request)).get("token") ?? "");
    return request.json({});
  });
}

/** Anybody chooses it, and people read it in a sentence. */
function readAppName(text: string): string {
  const plain = text.replace(/[\p{C}\s]+/gu, " ").trim();
  return Array.from(plain).slice(0, 80).join("") || "An app";
}

/**
 * An app says which server its token is for. Another server could call this one its place to sign in, and be handed
 * tokens that open people's notes here.
 */
export function isOwnResource({ settings }: ServerContext, resource: string | null | undefined): boolean {
  if (!resource) return true;
  return URL.canParse(resource) && new URL(resource).origin === new URL(settings.publicUrl).origin;
}
