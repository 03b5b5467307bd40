import type { Id } from "../../src/api/contract/records.ts";
import type { PersonName } from "../../src/api/contract/sharing.ts";
import type { ServerContext } from "../frame/context.ts";

/**
 * People who are not in a workspace and may open one of its pages, or the one that is asked for: those invited
 * to it by an address that is surely theirs, and those who came by its link.
 */
export function guestNames({ db }: ServerContext, team: Id, page: Id | null = null): PersonName[] {
  return db
    .prepare<object, PersonName>(
      `SELECT users.id, name FROM page_people JOIN users USING (email)
         WHERE team = @team AND page = ifnull(@page, page) AND email_verified = 1
           AND users.id NOT IN (SELECT user FROM members WHERE team = @team)
       UNION
       SELECT users.id, name FROM share_joins JOIN shares ON token = share JOIN users ON users.id = share_joins.user
         WHERE team = @team AND page = ifnull(@page, page) AND removed = 0 AND role <> 'view'
           AND users.id NOT IN (SELECT user FROM members WHERE team = @team)
       ORDER BY name`,
    )
    .all({ team, page });
}
