import type { AccountState } from "../../../cloud/account/accountContext.ts";
import { readLocalEntry } from "../../../store/device/localEntries.ts";

const day = 86_400_000;

/**
 * Whether this workspace may begin with a first build, or had one: only then the code comes that knows more. A request
 * that waits for a connection is not bound to the first day.
 */
export function mayShowFirstBuild({
  activeId,
  activeTeam,
  activeSpace,
  cloudTeam,
  config,
}: AccountState): boolean {
  const team = activeTeam ?? (activeSpace ? null : cloudTeam);
  const isStored = (key: string) => readLocalEntry(`ruvel.first-${key}`) !== null;
  const isNew =
    team && config?.agent && (Date.now() - team.createdAt < day || isStored(`build-pending.${team.id}`));
  return Boolean(isNew) || isStored(`built.${activeId}`);
}
