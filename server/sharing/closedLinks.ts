import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";

/**
 * Somebody removed does not come back by the link that a page has now, whether they came by it or not; nor,
 * without a page, by those of the whole workspace.
 */
export function closeLinks({ db, clock }: ServerContext, team: Id, user: Id, page: Id | null = null): void {
  db.prepare(
    `INSERT INTO share_joins (share, user, joined_at, removed)
       SELECT token, @user, @now, 1 FROM shares WHERE team = @team AND page = ifnull(@page, page)
     ON CONFLICT DO UPDATE SET removed = 1`,
  ).run({ team, user, page, now: clock.now() });
}

/** Invited again, they may come by the link of the page, too. */
export function reopenLink({ db }: ServerContext, team: Id, user: Id, page: Id): void {
  db.prepare(
    `DELETE FROM share_joins
     WHERE removed = 1 AND user = ? AND share = (SELECT token FROM shares WHERE team = ? AND page = ?)`,
  ).run(user, team, page);
}
