import type { Id, Role } from "../../src/api/contract/records.ts";
import { requirePerson, type SignedIn } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { pathPart } from "../frame/requests.ts";
import { canWriteIn, findTeamOf, type TeamRow } from "./teamRecords.ts";

/** A signed-in person in one of their workspaces. */
export interface Membership extends SignedIn {
  team: TeamRow;
  role: Role;
  canWrite: boolean;
}

/**
 * What a person may do in a workspace: "read" everybody, "write" all but viewers while it is not paused,
 * "manage" owner and admins, "own" the owner.
 */
export type Right = "read" | "write" | "manage" | "own";

/** The asking person's place in a workspace, which the path names, once they have the right asked for. */
export function requireMember(
  server: ServerContext,
  request: Request,
  right: Right,
  teamId = pathPart(request, "teamId"),
): Membership {
  const member = findMember(server, request, right, teamId);
  request.set("checkAgain", () => {
    const { role } = findMember(server, request, right, teamId);
    // What owner and admins may do to others depends on which of the two they are.
    if (right === "manage" && role !== member.role) throw new ApiError("forbidden");
  });
  return member;
}

function findMember(server: ServerContext, request: Request, right: Right, teamId: Id): Membership {
  const signedIn = requirePerson(server, request);
  const found = findTeamOf(server, signedIn.user.id, teamId);
  if (!found) throw new ApiError("no_team");
  const { role, ...team } = found;
  const canWrite = canWriteIn(found);
  if (right === "write" && !canWrite) throw new ApiError(role === "viewer" ? "view_only" : "paused");
  if (right === "manage" && role !== "owner" && role !== "admin") throw new ApiError("forbidden");
  if (right === "own" && role !== "owner") throw new ApiError("forbidden");
  return { ...signedIn, team, role, canWrite };
}

/** Personal and encrypted workspaces have exactly one member. */
export function requireSharedTeam(team: TeamRow): void {
  if (team.kind === "personal" || team.encrypted) throw new ApiError("only_yours");
}
