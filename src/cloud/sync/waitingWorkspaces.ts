import type { Id } from "../../api/contract/records.ts";
import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";

/* Workspaces on the server that somebody left here before it had everything. */

const storageKey = "norvi-waiting";

/** Nobody was named at first: then anybody's words may wait. */
const isAnybodys = (people: unknown) => people === true;
const namesIn = (people: unknown): Id[] => (Array.isArray(people) ? people : []);

export const waitingWorkspaces = (person: Id): Id[] =>
  Object.entries(readLocalRecord(storageKey)).flatMap(([teamId, people]) =>
    isAnybodys(people) || namesIn(people).includes(person) ? teamId : [],
  );

export function noteWaiting(person: Id, teamId: Id, isWaiting: boolean): void {
  const { [teamId]: people, ...others } = readLocalRecord(storageKey);
  const waiting = namesIn(people);
  if (waiting.includes(person) === isWaiting && !isAnybodys(people)) return;
  const next = isWaiting ? [...waiting, person] : waiting.filter((one) => one !== person);
  keepLocalEntry(storageKey, JSON.stringify(next.length > 0 ? { ...others, [teamId]: next } : others));
}
