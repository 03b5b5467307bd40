import type { Id, Invite, Member, Ms, Role, TeamRecord } from "../../src/api/contract/records.ts";
import { avatarAddress } from "../accounts/avatars.ts";
import { ApiError } from "../frame/apiError.ts";
import type { ServerContext } from "../frame/context.ts";
import { guestNames } from "./guestNames.ts";

export interface TeamRow {
  id: Id;
  name: string;
  kind: "team" | "personal";
  encrypted: 0 | 1;
  frozen: 0 | 1;
  /** JSON text. */
  required_addons: string;
  counter: number;
  created_at: Ms;
  deleted_at: Ms | null;
}

type TeamOfPerson = TeamRow & { role: Role; joined_at: Ms };

const teamsOfPerson = `SELECT teams.*, members.role, members.joined_at FROM members JOIN teams ON teams.id = members.team
  WHERE members.user = ? AND teams.deleted_at IS NULL`;

/** A workspace in which a person is, or undefined. */
export function findTeamOf({ db }: ServerContext, userId: Id, teamId: Id): TeamOfPerson | undefined {
  return db.prepare<[Id, Id], TeamOfPerson>(`${teamsOfPerson} AND teams.id = ?`).get(userId, teamId);
}

export function canWriteIn(team: Pick<TeamOfPerson, "role" | "frozen">): boolean {
  return team.role !== "viewer" && !team.frozen;
}

function teamSummary(team: TeamOfPerson): TeamRecord {
  return {
    id: team.id,
    name: team.name,
    kind: team.kind,
    role: team.role,
    canWrite: canWriteIn(team),
    encrypted: team.encrypted === 1,
    createdAt: team.created_at,
    joinedAt: team.joined_at,
    requiredAddons: JSON.parse(team.required_addons) as string[],
  };
}

/** A person's workspaces in the order of joining, without members and invitations. */
export function teamSummaries({ db }: ServerContext, userId: Id): TeamRecord[] {
  const order = "ORDER BY members.joined_at, members.rowid";
  return db.prepare<[Id], TeamOfPerson>(`${teamsOfPerson} ${order}`).all(userId).map(teamSummary);
}

/** The whole record of a workspace as one of its people sees it. */
export function teamRecord(server: ServerContext, userId: Id, teamId: Id): TeamRecord {
  const team = findTeamOf(server, userId, teamId);
  if (!team) throw new ApiError("no_team");
  const seesInvites = team.role === "owner" || team.role === "admin";
  return {
    ...teamSummary(team),
    members: membersOf(server, teamId, userId),
    guests: guestNames(server, teamId),
    invites: seesInvites ? openInvites(server, teamId) : [],
  };
}

/** Others see an address once it is confirmed: until then anybody can call it theirs. */
function membersOf({ db }: ServerContext, teamId: Id, askerId: Id): Member[] {
  return db
    .prepare<[Id, Id], Omit<Member, "avatar"> & { avatar: string | null }>(
      `SELECT users.id, users.name, iif(users.email_verified OR users.id = ?, users.email, '') AS email,
         members.role, users.avatar
       FROM members JOIN users ON users.id = members.user
       WHERE members.team = ? ORDER BY members.joined_at, members.rowid`,
    )
    .all(askerId, teamId)
    .map(({ avatar, ...member }) => ({ ...member, ...avatarAddress(avatar) }));
}

function openInvites({ db, clock }: ServerContext, teamId: Id): Invite[] {
  return db
    .prepare<[Id, Ms], Omit<Invite, "invitedBy"> & { invitedBy: string | null }>(
      `SELECT invites.id, invites.email, invites.role, invites.expires_at AS expiresAt, users.name AS invitedBy
       FROM invites LEFT JOIN users ON users.id = invites.invited_by
       WHERE invites.team = ? AND invites.accepted_by IS NULL AND invites.expires_at > ?
       ORDER BY invites.created_at, invites.rowid`,
    )
    .all(teamId, clock.now())
    .map(({ invitedBy, ...invite }) => (invitedBy ? { ...invite, invitedBy } : invite));
}
