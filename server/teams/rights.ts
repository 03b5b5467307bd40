import type { Id, Ms, Role } from "../../src/api/contract/records.ts";
import { requirePerson, type SignedIn } from "../accounts/sessions.ts";
import { ApiError } from "../frame/apiError.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { pathPart } from "../frame/requests.ts";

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

/** The asking person's place in the workspace that the path names, once they have the right asked for. */
export function requireMember(server: ServerContext, request: Request, right: Right): Membership {
  const signedIn = requirePerson(server, request);
  const found = server.db
    .prepare<[Id, Id], TeamRow & { role: Role }>(
      `SELECT teams.*, members.role FROM teams JOIN members ON members.team = teams.id
       WHERE teams.id = ? AND members.user = ? AND teams.deleted_at IS NULL`,
    )
    .get(pathPart(request, "teamId"), signedIn.user.id);
  if (!found) throw new ApiError("no_team");
  const { role, ...team } = found;
  const canWrite = role !== "viewer" && !team.frozen;
  if (right === "write" && !canWrite) throw new ApiError(role === "viewer" ? "view_only" : "paused");
  if (right === "manage" && role !== "owner" && role !== "admin") throw new ApiError("forbidden");
  if (right === "own" && role !== "owner") throw new ApiError("forbidden");
  return { ...signedIn, team, role, canWrite };
}
