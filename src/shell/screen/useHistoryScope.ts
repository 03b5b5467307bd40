import { type AccountState, useAccount } from "../../cloud/account/accountContext.ts";
import { withKnownSeal } from "../../cloud/sync/sealMarks.ts";
import { localSpaceOwner } from "../../platform/openedWorkspace.ts";

/**
 * Under which name this device keeps earlier versions of the open workspace's pages. Null where it keeps none:
 * what a team has sealed is not to lie about in the open.
 */
export function historyScope({
  activeTeam,
  activeSpace,
  user,
}: Pick<AccountState, "activeTeam" | "activeSpace" | "user">): string | null {
  if (activeTeam) return withKnownSeal(activeTeam).encrypted ? null : activeTeam.id;
  if (!user) return null;
  // Every private space begins with pages of the same ids.
  return activeSpace ? localSpaceOwner(user.id, activeSpace.id) : user.id;
}

export const useHistoryScope = (): string | null => historyScope(useAccount());
