import type { Id } from "../../api/contract/records.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "../../store/device/localEntries.ts";

/* Workspaces whose server was restored, and did not get all pictures and files again yet. */

const entryOf = (teamId: Id) => `norvi-lost-files:${teamId}`;

export const mayLackFiles = (teamId: Id): boolean => readLocalEntry(entryOf(teamId)) !== null;

export function noteLostFiles(teamId: Id, isLacking: boolean): void {
  if (isLacking) keepLocalEntry(entryOf(teamId), "1");
  else removeLocalEntry(entryOf(teamId));
}
