import type { Id } from "../../src/api/contract/records.ts";
import type { PersonName } from "../../src/api/contract/sharing.ts";
import type { ServerContext } from "../frame/context.ts";
import { inTurns } from "../frame/turns.ts";
import { guestNames } from "../teams/guestNames.ts";
import type { Guest } from "./guests.ts";

const idStart = "usr_";
/** More than any id of a person is long. */
const longestId = 40;

/** The ids of people in what guests read of a page, wherever they stand. */
function* personIds(pieces: readonly Buffer[]): Generator<undefined, Set<Id>> {
  const ids = new Set<Id>();
  for (const piece of pieces) {
    for (let at = piece.indexOf(idStart); at !== -1; at = piece.indexOf(idStart, at + 1)) {
      const [id = ""] = /^\w+/.exec(piece.toString("latin1", at, at + longestId)) ?? [];
      ids.add(id);
      yield;
    }
  }
  return ids;
}

/**
 * The names of members and other guests whom the page names. Nobody else is told of: guests learn from a page
 * what it shows, and nothing of who there is besides.
 */
export async function peopleNamedIn(
  server: ServerContext,
  { team, page }: Guest,
  pieces: readonly Buffer[],
): Promise<PersonName[]> {
  const ids = await inTurns(personIds(pieces));
  const members = server.db
    .prepare<[Id], PersonName>(
      "SELECT id, name FROM members JOIN users ON id = user WHERE team = ? ORDER BY joined_at",
    )
    .all(team.id);
  return [...members, ...guestNames(server, team.id, page.id)].filter(({ id }) => ids.has(id));
}
