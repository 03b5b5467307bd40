import type { Id } from "../../api/contract/records.ts";
import type { Workspace } from "../../model/records.ts";
import type { SavedSyncState } from "../syncContract.ts";

interface KeptTeam {
  workspace: Workspace;
  /** What was known of the server when it was left. */
  state: SavedSyncState;
}

/** Whoever goes back and forth between two workspaces leaves one of them just before the other opens. */
const mostKept = 2;

/**
 * The workspaces of teams that this tab had open last, in its memory alone: a device keeps nothing of a team, and
 * whoever signs out or is removed leaves no colleague's notes behind.
 */
class KeptTeams {
  readonly #kept = new Map<Id, KeptTeam>();
  #person: Id | undefined;
  #teams: ReadonlySet<Id> = new Set();

  /** To be told who is signed in, and in which workspaces they are. */
  allow(person: Id | undefined, teams: readonly { id: Id }[]): void {
    if (person !== this.#person) this.#kept.clear();
    this.#person = person;
    this.#teams = new Set(teams.map(({ id }) => id));
    for (const id of this.#kept.keys()) if (!this.#teams.has(id)) this.#kept.delete(id);
  }

  get person(): Id | undefined {
    return this.#person;
  }

  /** Keeps what a person had open, if they still may see it. */
  keep(person: Id | undefined, teamId: Id, take: () => KeptTeam): void {
    if (person !== this.#person || !this.#teams.has(teamId)) return;
    this.#kept.set(teamId, take());
    const [oldest] = this.#kept.keys();
    if (this.#kept.size > mostKept && oldest !== undefined) this.#kept.delete(oldest);
  }

  peek(teamId: Id): KeptTeam | undefined {
    return this.#kept.get(teamId);
  }

  take(teamId: Id): KeptTeam | undefined {
    const team = this.#kept.get(teamId);
    this.#kept.delete(teamId);
    return team;
  }
}

export const keptTeams = new KeptTeams();
