import { z } from "zod";
import type { Id, Role } from "../../src/api/contract/records.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { App, ServerContext } from "../frame/context.ts";
import { pathPart, readJson } from "../frame/requests.ts";
import { endMembership, withdrawInvitations } from "./membership.ts";
import { requireMember, requireSharedTeam } from "./rights.ts";
import { findTeamOf, teamRecord } from "./teamRecords.ts";

/** Nobody changes the owner's role or their own, and only the owner touches admins. */
function requireRightOver(own: { id: Id; role: Role }, other: { id: Id; role: Role }): void {
  const isAllowed =
    own.id !== other.id && other.role !== "owner" && (own.role === "owner" || other.role !== "admin");
  if (!isAllowed) throw new ApiError("forbidden");
}

export function addMemberRoutes(app: App, server: ServerContext): void {
  const { db, streams } = server;
  const setRole = db.prepare<[Role, Id, Id]>("UPDATE members SET role = ? WHERE team = ? AND user = ?");

  app.patch("/api/teams/:teamId/members/:userId", async (request) => {
    const { user, team, role } = requireMember(server, request, "manage");
    const body = await readJson(request, z.object({ role: z.enum(["admin", "member", "viewer"]) }));
    const otherId = pathPart(request, "userId");
    const other = findTeamOf(server, otherId, team.id);
    if (!other) throw new ApiError("not_found");
    requireRightOver({ id: user.id, role }, { id: otherId, role: other.role });
    if (body.role === "admin" && role !== "owner") throw new ApiError("forbidden");
    db.transaction(() => {
      setRole.run(body.role, team.id, otherId);
      withdrawInvitations(server, team.id);
    })();
    streams.send(team.id, "team", {});
    return request.json({ team: teamRecord(server, user.id, team.id) });
  });

  app.delete("/api/teams/:teamId/members/:userId", (request) => {
    const otherId = pathPart(request, "userId");
    const isLeaving = otherId === requirePerson(server, request).user.id;
    const { user, team, role } = requireMember(server, request, isLeaving ? "read" : "manage");
    if (isLeaving && role === "owner") throw new ApiError("forbidden");
    if (!isLeaving) {
      const other = findTeamOf(server, otherId, team.id);
      if (!other) return request.json({});
      requireRightOver({ id: user.id, role }, { id: otherId, role: other.role });
    }
    endMembership(server, team.id, otherId);
    return request.json({});
  });

  app.post("/api/teams/:teamId/transfer", async (request) => {
    const { user, team, role } = requireMember(server, request, "manage");
    const { userId } = await readJson(request, z.object({ userId: z.string() }));
    const next = findTeamOf(server, userId, team.id);
    // The first answer was lost: it has been handed over already.
    const isDone = role === "admin" && next?.role === "owner";
    if (isDone) return request.json({ team: teamRecord(server, user.id, team.id) });
    if (role !== "owner") throw new ApiError("forbidden");
    requireSharedTeam(team);
    if (!next) throw new ApiError("not_found");
    if (next.role === "viewer") throw new ApiError("forbidden");
    db.transaction(() => {
      // Two such requests at once must not make two owners.
      if (findTeamOf(server, user.id, team.id)?.role !== "owner") throw new ApiError("forbidden");
      setRole.run("admin", team.id, user.id);
      setRole.run("owner", team.id, userId);
      withdrawInvitations(server, team.id);
    })();
    streams.send(team.id, "team", {});
    return request.json({ team: teamRecord(server, user.id, team.id) });
  });
}
