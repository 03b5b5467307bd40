import type { Room } from "../frame/context.ts";
import { requireMember } from "../teams/rights.ts";

/**
 * What this server does not offer yet, in the form that tells the interface so. Each address leaves here when
 * its own room is built.
 */
export const laterRoom: Room = {
  addRoutes(app, server) {
    app.get("/api/teams/:teamId/integrations", (request) => {
      const { team } = requireMember(server, request, "read");
      return request.json({ encrypted: team.encrypted === 1, integrations: [], pages: [], canCreate: false });
    });
  },
};
