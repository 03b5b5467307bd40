import type { Id, TeamRecord } from "../../api/contract/records.ts";
import { keepLocalEntry, readLocalEntry } from "../../store/device/localEntries.ts";

/** "1" once everything went out sealed; "sealing" while this device is still at it. */
const markKey = (teamId: Id) => `norvi-sealed:${teamId}`;

/** Whether this device knows that nothing readable is left of a workspace on the server. */
export const isKnownSealed = (teamId: Id): boolean => readLocalEntry(markKey(teamId)) === "1";

/**
 * The record with the seal that this device knows of. Sealed notes stay sealed: a server that says
 * otherwise may only want to read what is written next.
 */
export function withKnownSeal<Team extends Pick<TeamRecord, "id" | "encrypted">>(team: Team): Team {
  return team.encrypted || !isKnownSealed(team.id) ? team : { ...team, encrypted: true };
}

export const markSealed = (teamId: Id): void => keepLocalEntry(markKey(teamId), "1");

/** Kept until all is sealed: a device that was closed half way must not drop the readable rest. */
export const markSealing = (teamId: Id): void => keepLocalEntry(markKey(teamId), "sealing");
export const isSealing = (teamId: Id): boolean => readLocalEntry(markKey(teamId)) === "sealing";
