import { day } from "../frame/clock.ts";
import type { Room } from "../frame/context.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { addConsentRoutes } from "./consentRoutes.ts";
import { addSignInAppRoutes } from "./signInAppRoutes.ts";

/** How long an app that reaches nothing may still come back under its name. */
const keptUnused = 7 * day;

/**
 * Apps outside that people let into their notes: by signing in (OAuth), or by a personal link. Whoever answers
 * them asks `requireApp` (appAccess.ts) who they are.
 */
export const connectedAppsRoom: Room = {
  addRoutes(app, server) {
    addSignInAppRoutes(app, server);
    addConsentRoutes(app, server);
  },
  async cleanUp(server) {
    const now = server.clock.now();
    const hasNoToken = "NOT EXISTS (SELECT 1 FROM oauth_tokens WHERE grant_id = oauth_grants.id)";
    const hasNoGrant = "NOT EXISTS (SELECT 1 FROM oauth_grants WHERE client = oauth_clients.id)";
    await deleteInTurns(server, "oauth_tokens", "expires_at <= ?", now);
    await deleteInTurns(server, "oauth_grants", hasNoToken);
    await deleteInTurns(server, "oauth_clients", `created_at < ? AND ${hasNoGrant}`, now - keptUnused);
  },
};
