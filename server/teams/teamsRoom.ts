import { rm } from "node:fs/promises";
import { join } from "node:path";
import { z } from "zod";
import type { Id, Ms, TeamRecord } from "../../src/api/contract/records.ts";
import { randomTail } from "../../src/model/ids.ts";
import { readName } from "../accounts/names.ts";
import { requirePerson } from "../accounts/sessions.ts";
import { dropAgentChats } from "../ai/agentChats.ts";
import { forgetDocuments } from "../documents/readWorkspace.ts";
import { ApiError } from "../frame/apiError.ts";
import { day, minute } from "../frame/clock.ts";
import type { App, Room, ServerContext } from "../frame/context.ts";
import { checkAgain, readJson } from "../frame/requests.ts";
import { deleteInTurns } from "../frame/rowsInTurns.ts";
import { dropIntegrations } from "../integrations/integrations.ts";
import { addInvitationRoutes } from "./invitations.ts";
import { addMemberRoutes } from "./memberRoutes.ts";
import { deleteTeam } from "./membership.ts";
import { sendOutAgain } from "./renumbering.ts";
import { requireMember } from "./rights.ts";
import { type TeamRow, teamRecord } from "./teamRecords.ts";

/** How long the operator can still bring a deleted workspace back. */
const keptAfterDeletion = 7 * day;

const newTeamBody = z.object({ name: z.string(), kind: z.enum(["team", "personal"]) });
const changeBody = z.object({
  name: z.string().optional(),
  requiredAddons: z
    .array(z.string().regex(/^[a-z0-9-]{3,40}$/))
    .max(100)
    .optional(),
});

export function createTeam(
  { db, clock }: ServerContext,
  ownerId: Id,
  team: Pick<TeamRow, "name" | "kind" | "encrypted">,
): Id {
  const id = `team_${randomTail(16)}`;
  const now = clock.now();
  db.transaction(() => {
    db.prepare("INSERT INTO teams (id, name, kind, encrypted, created_at) VALUES (?, ?, ?, ?, ?)").run(
      id,
      team.name,
      team.kind,
      team.encrypted,
      now,
    );
    const join = db.prepare("INSERT INTO members (team, user, role, joined_at) VALUES (?, ?, 'owner', ?)");
    join.run(id, ownerId, now);
  })();
  return id;
}

/** The workspace that an earlier request of the same meaning made: its answer may have been lost. */
function findSameTeam(
  { db, clock }: ServerContext,
  ownerId: Id,
  { name, kind }: z.infer<typeof newTeamBody>,
): Id | undefined {
  const owned = `SELECT teams.id FROM teams JOIN members ON members.team = teams.id
    WHERE members.user = @ownerId AND members.role = 'owner' AND teams.deleted_at IS NULL AND teams.kind = @kind`;
  const isRepeat = "AND teams.name = @name AND teams.counter = 0 AND teams.created_at > @since";
  const values = { ownerId, kind, name, since: clock.now() - minute };
  return db
    .prepare<[typeof values], { id: Id }>(`${owned} ${kind === "personal" ? "" : isRepeat}`)
    .get(values)?.id;
}

/** Workspaces, their people and invitations. */
export const teamsRoom: Room = {
  addRoutes(app, server) {
    addTeamRoutes(app, server);
    addMemberRoutes(app, server);
    addInvitationRoutes(app, server);
  },
  async cleanUp(server) {
    const now = server.clock.now();
    server.db.prepare("DELETE FROM invites WHERE expires_at <= ?").run(now);
    await deleteGoneTeams(server, now - keptAfterDeletion);
  },
};

/** Deletes what is left of workspaces that were deleted by then; without a time only of those that went for good. */
export async function deleteGoneTeams(server: ServerContext, by: Ms = 0): Promise<void> {
  const { db, settings } = server;
  const gone = db.prepare<[Ms], Id>("SELECT id FROM teams WHERE deleted_at <= ?").pluck();
  for (const id of gone.all(by)) {
    // What there can be much of goes first, and little is left for the row itself.
    for (const table of ["docs", "page_patches", "files", "notifications", "agent_chats"]) {
      if (!(await deleteInTurns(server, table, "team = ?", id))) return;
    }
    db.prepare("DELETE FROM teams WHERE id = ?").run(id);
    await rm(join(settings.dataFolder, "files", id), { recursive: true, force: true });
  }
}

function addTeamRoutes(app: App, server: ServerContext): void {
  const { db, streams } = server;
  const answer = (userId: Id, teamId: Id): { team: TeamRecord } => ({
    team: teamRecord(server, userId, teamId),
  });

  app.post("/api/teams", async (request) => {
    const { user } = requirePerson(server, request);
    const body = await readJson(request, newTeamBody);
    const team = { name: readName(body.name), kind: body.kind };
    // Personal notes are sealed from the first moment: no readable one ever gets here.
    const encrypted = team.kind === "personal" ? 1 : 0;
    let teamId = findSameTeam(server, user.id, team);
    if (!teamId) {
      server.throttles.take("workspacesByPerson", user.id);
      teamId = createTeam(server, user.id, { ...team, encrypted });
    }
    return request.json(answer(user.id, teamId));
  });

  app.get("/api/teams/:teamId", (request) => {
    const { user, team } = requireMember(server, request, "read");
    return request.json(answer(user.id, team.id));
  });

  app.patch("/api/teams/:teamId", async (request) => {
    const { user, team } = requireMember(server, request, "manage");
    const { name, requiredAddons } = await readJson(request, changeBody);
    const newName = name === undefined ? team.name : readName(name);
    const newAddons = requiredAddons ? JSON.stringify(requiredAddons) : team.required_addons;
    db.prepare("UPDATE teams SET name = ?, required_addons = ? WHERE id = ?").run(
      newName,
      newAddons,
      team.id,
    );
    streams.send(team.id, "team", {});
    return request.json(answer(user.id, team.id));
  });

  app.delete("/api/teams/:teamId", async (request) => {
    const { team } = requireMember(server, request, "own");
    const { confirmName } = await readJson(request, z.object({ confirmName: z.string() }));
    if (confirmName !== team.name) throw new ApiError("wrong_name");
    deleteTeam(server, team.id);
    return request.json({});
  });

  app.post("/api/teams/:teamId/encrypt", async (request) => {
    const { user, team } = requireMember(server, request, "own");
    if (team.kind !== "personal") throw new ApiError("forbidden");
    if (!team.encrypted) {
      // Devices fetch every readable document once more and push it back sealed.
      if (!(await sendOutAgain(server, team.id))) throw new ApiError("busy");
      checkAgain(request);
      db.transaction(() => {
        db.prepare("UPDATE teams SET encrypted = 1 WHERE id = ?").run(team.id);
        dropAgentChats(server, team.id);
        dropIntegrations(server, team.id);
      })();
      forgetDocuments(server, team.id);
      streams.send(team.id, "team", {});
    }
    return request.json(answer(user.id, team.id));
  });
}
