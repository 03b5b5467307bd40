import type { Id } from "../../api/contract/records.ts";
import type { Workspace } from "../../model/records.ts";
import type { HeldPictures, TeamFileStore } from "../../store/files/teamFileStore.ts";
import { openWorkspaceHandle } from "../../store/workspace/handOvers.ts";
import { keptTeams } from "../../store/workspace/keptTeams.ts";
import { waitingWorkspaces } from "../sync/waitingWorkspaces.ts";

/** Whether something of a workspace on the server is here: it is open, was so just now, or has unsent words. */
export const isHeldHere = (userId: Id, teamId: Id): boolean =>
  openWorkspaceHandle()?.teamId === teamId ||
  keptTeams.peek(teamId) !== undefined ||
  waitingWorkspaces(userId).includes(teamId);

export interface HeldNotes {
  /** As they are now: somebody may be writing. */
  workspace(): Workspace;
  files?: HeldPictures | null;
}

/** What this tab has of a workspace on the server in its memory. */
export function notesInMemory(teamId: Id): (HeldNotes & { files?: TeamFileStore | null }) | undefined {
  const open = openWorkspaceHandle();
  if (open?.teamId === teamId) return { workspace: open.workspace, files: open.files() };
  const kept = keptTeams.peek(teamId);
  return kept && { workspace: () => kept.workspace };
}

/** The same for when its screen is gone. Records never change: whoever holds them has a copy. */
export function takeHold(teamIds: readonly Id[]): Map<Id, HeldNotes> {
  const held = new Map<Id, HeldNotes>();
  for (const id of teamIds) {
    const notes = notesInMemory(id);
    const workspace = notes?.workspace();
    if (workspace) held.set(id, { workspace: () => workspace, files: notes?.files?.hold() });
  }
  return held;
}
