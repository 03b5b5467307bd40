import type { AccountState } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../platform/openedWorkspace.ts";

/** A workspace that takes pages in from the open one. */
export interface TransferTarget {
  id: string;
  label: string;
  /** People gave it this name. */
  isName?: boolean;
}

export function transferTargets({
  activeTeam,
  teams,
}: Pick<AccountState, "activeTeam" | "teams">): TransferTarget[] {
  const others = teams.filter(
    ({ kind, canWrite, id }) => kind === "team" && canWrite && id !== activeTeam?.id,
  );
  return [
    ...(activeTeam ? [{ id: personalWorkspaceId, label: "Personal workspace" }] : []),
    ...others.map(({ id, name }) => ({ id, label: name, isName: true })),
  ];
}
