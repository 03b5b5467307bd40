import { requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Room } from "../frame/context.ts";
import { requireMember } from "../teams/rights.ts";

/**
 * What this server does not offer yet, in the form that tells the interface so: nothing is shared, no
 * catalogue of add-ons. Each address leaves here when its own room is built.
 */
export const laterRoom: Room = {
  addRoutes(app, server) {
    const empty = (path: string, answer: object) =>
      app.get(path, (request) => {
        requirePerson(server, request);
        return request.json(answer);
      });
    const emptyInTeam = (path: string, answer: object) =>
      app.get(`/api/teams/:teamId${path}`, (request) => {
        requireMember(server, request, "read");
        return request.json(answer);
      });

    empty("/api/shared", { pages: [] });
    empty("/api/shares/:pageId", { share: null });
    empty("/api/oauth/grants", { apps: [] });
    empty("/api/mcp-token", { active: false });
    emptyInTeam("/pages/:pageId/people", { people: [] });
    emptyInTeam("/agent/chats", { chats: [] });

    const gone = ["/api/shared/:teamId/:pageId", "/api/shared/:teamId/:pageId/files/:hash"];
    app.on(["GET", "POST"], [...gone, "/api/shares/:token/join"], (request) => {
      requirePerson(server, request);
      throw new ApiError("share_gone");
    });

    app.get("/api/teams/:teamId/integrations", (request) => {
      const { team } = requireMember(server, request, "read");
      return request.json({ encrypted: team.encrypted === 1, integrations: [], pages: [], canCreate: false });
    });

    app.get("/api/addons/registry", (request) =>
      request.json({
        body: JSON.stringify({ issuedAt: new Date(server.clock.now()).toISOString(), addons: [] }),
      }),
    );
  },
};
