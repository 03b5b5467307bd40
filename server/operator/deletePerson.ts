import { rm } from "node:fs/promises";
import { join } from "node:path";
import type { Id } from "../../src/api/contract/records.ts";
import { endSessions } from "../accounts/sessions.ts";
import { findUser } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { deleteTeam, endMembership } from "../teams/membership.ts";
import { teamSummaries } from "../teams/teamRecords.ts";
import { deleteGoneTeams } from "../teams/teamsRoom.ts";

/** Deletes an account with the workspaces that nobody else is in. Those with others need another owner first. */
export async function deletePerson(server: ServerContext, userId: Id): Promise<void> {
  const { db, settings } = server;
  if (!findUser(server, userId)) throw new ApiError("not_found");
  const countMembers = db.prepare<[Id], number>("SELECT count(*) FROM members WHERE team = ?").pluck();
  const namesOf = (column: string, table: string) =>
    db
      .prepare<[Id], string>(`SELECT ${column} FROM ${table} WHERE user = ? AND ${column} IS NOT NULL`)
      .pluck()
      .all(userId);

  const files = db.transaction(() => {
    const teams = teamSummaries(server, userId);
    const isAlone = ({ id }: { id: Id }) => countMembers.get(id) === 1;
    if (teams.some((team) => team.role === "owner" && !isAlone(team))) throw new ApiError("owns_teams");
    for (const team of teams) {
      if (team.role === "owner") deleteTeam(server, team.id, { forGood: true });
      else endMembership(server, team.id, userId);
    }
    // Those that they deleted themselves wait no longer either.
    db.prepare(
      `UPDATE teams SET deleted_at = 0 WHERE deleted_at IS NOT NULL
         AND id IN (SELECT team FROM members GROUP BY team HAVING count(*) = 1 AND max(user) = ?)`,
    ).run(userId);
    // Links that others use belong to their workspace.
    db.prepare(
      `UPDATE shares SET user = (SELECT user FROM members WHERE members.team = shares.team AND role = 'owner')
       WHERE user = ? AND team IN (SELECT id FROM teams WHERE deleted_at IS NULL)`,
    ).run(userId);
    const copies = namesOf("file", "template_shares").map((name) => join("templates", name));
    const pictures = namesOf("screenshot", "tickets").map((name) => join("support", name));
    endSessions(server, userId);
    db.prepare("DELETE FROM users WHERE id = ?").run(userId);
    return [...copies, ...pictures];
  })();
  // What they held is free again soon, and not only with the next round.
  void deleteGoneTeams(server).catch((error) => server.log.failure("deleting workspaces", error));
  for (const file of files) await rm(join(settings.dataFolder, file), { force: true });
}
