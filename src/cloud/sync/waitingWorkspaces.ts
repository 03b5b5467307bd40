import type { Id } from "../../api/contract/records.ts";
import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";

/* Workspaces on the server that were left here before it had everything. */

const storageKey = "norvi-waiting";

export const waitingWorkspaces = (): Id[] => Object.keys(readLocalRecord(storageKey));

export function noteWaiting(teamId: Id, isWaiting: boolean): void {
  const { [teamId]: known, ...others } = readLocalRecord(storageKey);
  if ((known === true) === isWaiting) return;
  keepLocalEntry(storageKey, JSON.stringify(isWaiting ? { ...others, [teamId]: true } : others));
}
