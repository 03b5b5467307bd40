import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { withKnownSeal } from "../../cloud/sync/sealMarks.ts";
import { localSpaceOwner } from "../../platform/openedWorkspace.ts";
import type { CloudSource, WorkspaceSource } from "../../store/syncContract.ts";

type AccountParts = Pick<
  AccountContextValue,
  "activeTeam" | "activeSpace" | "cloudTeam" | "api" | "refreshTeam" | "loseTeam" | "notify"
>;

/** The workspace to show for the account as it stands. */
export function workspaceSource(
  account: AccountParts,
  userId: string,
  key: CryptoKey | null,
): WorkspaceSource {
  const { activeTeam, activeSpace, cloudTeam, api, refreshTeam, loseTeam, notify } = account;
  const cloudSource = (team: NonNullable<typeof activeTeam>, onGone: () => void): CloudSource => ({
    team: withKnownSeal(team),
    api,
    key,
    onTeamChanged: () => void refreshTeam(team.id),
    onRemoved: () => void loseTeam(team.id).then((isOut) => isOut && onGone()),
  });
  if (activeTeam) {
    const onGone = () => notify(`You no longer have access to ${activeTeam.name}.`, "error");
    return { kind: "team", ...cloudSource(activeTeam, onGone) };
  }
  if (activeSpace) return { kind: "local", owner: localSpaceOwner(userId, activeSpace.id) };
  return { kind: "local", owner: userId, ...(cloudTeam && { cloud: cloudSource(cloudTeam, () => {}) }) };
}

/** A new screen is made whenever this changes, and only then. */
export function sourceKey(source: WorkspaceSource): string {
  return source.kind === "team" ? source.team.id : `local:${source.owner}`;
}
