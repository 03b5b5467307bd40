import type { ServerContext } from "../frame/context.ts";
import { deleteTeam, endMembership } from "../teams/membership.ts";
import { teamSummaries } from "../teams/teamRecords.ts";
import { setAvatar } from "./avatars.ts";
import type { UserRow } from "./users.ts";

/**
 * Clears an account that never had a confirmed address, now that the owner of its address has come. Somebody
 * else may have made it: their notes password would keep the owner from private notes, and in a workspace of
 * theirs they would read along. The interface lets nobody in before they confirm, so nothing here is the
 * owner's own. An account that once had a confirmed address keeps everything, whatever address it has now.
 */
export function clearUnconfirmedAccount(server: ServerContext, user: UserRow): void {
  if (user.once_confirmed || user.email_verified) return;
  const { db } = server;
  db.prepare("DELETE FROM notes_locks WHERE user = ?").run(user.id);
  db.prepare("DELETE FROM sign_in_places WHERE user = ?").run(user.id);
  db.prepare("UPDATE users SET google_off = 0 WHERE id = ?").run(user.id);
  setAvatar(server, user.id, null);
  for (const team of teamSummaries(server, user.id)) {
    if (team.kind === "personal") deleteTeam(server, team.id);
    else if (team.role !== "owner") endMembership(server, team.id, user.id);
  }
}
