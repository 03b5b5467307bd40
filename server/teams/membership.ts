import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import { closeLinks } from "../sharing/closedLinks.ts";
import { teamSummaries } from "./teamRecords.ts";

/** Member lists show names, addresses and pictures. */
export function tellTeams(server: ServerContext, userId: Id): void {
  for (const team of teamSummaries(server, userId)) server.streams.send(team.id, "team", {});
}

/**
 * Withdraws the open invitations whose senders could no longer give them out, or they would come back by
 * them. To be called after every change that takes a right from somebody.
 */
export function withdrawInvitations({ db }: ServerContext, teamId: Id): void {
  db.prepare(
    `DELETE FROM invites WHERE team = ? AND accepted_by IS NULL AND NOT EXISTS (
       SELECT 1 FROM members WHERE members.team = invites.team AND members.user = invites.invited_by
         AND (members.role = 'owner' OR (members.role = 'admin' AND invites.role <> 'admin'))
     )`,
  ).run(teamId);
}

/** A restored backup tells by it whom it knows to be out, and who came only after it was made. */
function noteRemoval({ db, clock }: ServerContext): void {
  db.prepare(`INSERT INTO last_removal VALUES (1, ?) ON CONFLICT DO UPDATE SET at = excluded.at`).run(
    clock.now(),
  );
}

/** Takes somebody out of a workspace, with whatever would let them in again. */
export function endMembership(server: ServerContext, teamId: Id, userId: Id): void {
  const { db, streams } = server;
  db.transaction(() => {
    db.prepare("DELETE FROM members WHERE team = ? AND user = ?").run(teamId, userId);
    noteRemoval(server);
    db.prepare(
      `DELETE FROM invites WHERE team = ? AND accepted_by IS NULL
         AND email = (SELECT email FROM users WHERE id = ?)`,
    ).run(teamId, userId);
    withdrawInvitations(server, teamId);
    // Single pages of the workspace and its calendars were shared with the person they were there.
    db.prepare(
      "DELETE FROM page_people WHERE team = ? AND email = (SELECT email FROM users WHERE id = ?)",
    ).run(teamId, userId);
    closeLinks(server, teamId, userId);
    db.prepare("DELETE FROM feed_addresses WHERE team = ? AND user = ?").run(teamId, userId);
  })();
  streams.endRemoved(teamId, userId);
  streams.send(teamId, "team", {});
}

/**
 * From here on a workspace is gone for everybody; the operator can still bring it back for a while, unless it was the
 * operator who deleted it.
 */
export function deleteTeam(server: ServerContext, teamId: Id, { forGood = false } = {}): void {
  const { db, clock, streams } = server;
  db.transaction(() => {
    db.prepare("UPDATE teams SET deleted_at = ? WHERE id = ?").run(forGood ? 0 : clock.now(), teamId);
    noteRemoval(server);
  })();
  streams.endRemoved(teamId);
}
