import type { Id } from "../../api/contract/records.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { waitingWorkspaces } from "../sync/waitingWorkspaces.ts";

/** Whether something of a workspace on the server is here: it is open, was so just now, or has unsent words. */
export const isHeldHere = (userId: Id, teamId: Id): boolean =>
  openWorkspaceHandle()?.teamId === teamId ||
  keptTeams.peek(teamId) !== undefined ||
  waitingWorkspaces(userId).includes(teamId);
