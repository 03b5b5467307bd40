import type { Id } from "../../src/api/contract/records.ts";
import type { Person } from "../../src/model/people.ts";
import type { ServerContext } from "../frame/context.ts";

/** The people of a workspace, as cells name them; an address helps programs outside to say whom they mean. */
export function teamPeople({ db }: ServerContext, teamId: Id): (Person & { email?: string })[] {
  return db
    .prepare<[Id], Person & { email: string; email_verified: 0 | 1 }>(
      `SELECT users.id, users.name, email, email_verified FROM members JOIN users ON users.id = user
       WHERE team = ? ORDER BY joined_at, members.rowid`,
    )
    .all(teamId)
    .map(({ id, name, email, email_verified }) => ({ id, name, ...(email_verified && { email }) }));
}
