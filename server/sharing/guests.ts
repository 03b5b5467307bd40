import type { Id } from "../../src/api/contract/records.ts";
import type { ShareRole } from "../../src/api/contract/sharing.ts";
import { requirePerson, type SignedIn } from "../accounts/sessions.ts";
import type { UserRow } from "../accounts/users.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { pathPart } from "../frame/requests.ts";
import { isBehindPassword, type PageHead, readPageHead } from "../sync/pageHeads.ts";
import { guestNames } from "../teams/guestNames.ts";
import { canWriteIn, findTeamOf, type TeamRow } from "../teams/teamRecords.ts";

/** Somebody who may open one page of a workspace. */
export interface Guest extends SignedIn {
  team: TeamRow;
  page: PageHead;
  role: ShareRole;
}

const weight: Record<ShareRole, number> = { view: 0, comment: 1, edit: 2 };

/**
 * What a person may do with pages of others, by invitations to an address that is surely theirs and by links
 * that they followed.
 */
export const rightsOfPerson = `
  SELECT team, page, role, added_at AS since FROM page_people
    WHERE email = @email AND @isConfirmed = 1
  UNION ALL
  SELECT team, page, role, joined_at AS since FROM share_joins JOIN shares ON shares.token = share
    WHERE share_joins.user = @user AND removed = 0 AND role <> 'view' AND team IS NOT NULL`;

export const parametersOf = ({ id, email, email_verified }: UserRow) => ({
  user: id,
  email,
  isConfirmed: email_verified ? 1 : 0,
});

/** The right to a page; null when there is none. Whoever is in the workspace has it from there. */
function findRole(server: ServerContext, user: UserRow, team: TeamRow, pageId: Id): ShareRole | null {
  const membership = findTeamOf(server, user.id, team.id);
  if (membership) return canWriteIn(membership) ? "edit" : "view";
  const roles = server.db
    .prepare<object, ShareRole>(`SELECT role FROM (${rightsOfPerson}) WHERE team = @team AND page = @page`)
    .pluck()
    .all({ ...parametersOf(user), team: team.id, page: pageId });
  const highest = roles.sort((one, other) => weight[other] - weight[one])[0];
  return highest && team.frozen ? "view" : (highest ?? null);
}

/** Who may open a page without being in its workspace; nobody while it is locked. */
export async function guestsOf(server: ServerContext, teamId: Id, pageId: Id): Promise<Id[]> {
  const guests = guestNames(server, teamId, pageId);
  return guests.length > 0 && (await findLivePage(server, teamId, pageId)) ? guests.map(({ id }) => id) : [];
}

/** The pages that others share with a person, the latest first. */
export function sharedWith({ db }: ServerContext, user: UserRow): { team: Id; page: Id }[] {
  return db
    .prepare<object, { team: Id; page: Id }>(
      `SELECT team, page FROM (${rightsOfPerson})
       WHERE team NOT IN (SELECT team FROM members WHERE user = @user)
       GROUP BY team, page ORDER BY max(since) DESC`,
    )
    .all(parametersOf(user));
}

/** A page while it can be shared: in a workspace of several people that the server can read, and not locked. */
export async function findLivePage(
  { db }: ServerContext,
  teamId: Id,
  pageId: Id,
): Promise<{ team: TeamRow; page: PageHead } | null> {
  const team = db
    .prepare<[Id], TeamRow>(
      "SELECT * FROM teams WHERE id = ? AND kind = 'team' AND encrypted = 0 AND deleted_at IS NULL",
    )
    .get(teamId);
  const page = team && (await readPageHead(db, teamId, pageId));
  return page && !(await isBehindPassword(db, teamId, page)) ? { team, page } : null;
}

/**
 * The asking person as a guest of the page that the path names. Whatever is in the way, the answer is the same:
 * nobody learns what else there is.
 */
export async function requireGuest(server: ServerContext, request: Request): Promise<Guest> {
  const signedIn = requirePerson(server, request);
  const live = await findLivePage(server, pathPart(request, "teamId"), pathPart(request, "pageId"));
  const role = live && findRole(server, signedIn.user, live.team, live.page.id);
  if (!live || !role) throw new ApiError("share_gone");
  request.set("checkAgain", () => {
    const { user } = requirePerson(server, request);
    if (findRole(server, user, live.team, live.page.id) !== role) throw new ApiError("share_gone");
  });
  return { ...signedIn, ...live, role };
}
