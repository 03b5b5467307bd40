import type { Id } from "../../src/api/contract/records.ts";
import { eventText, type Streams } from "./streams.ts";
import { inTurns } from "./turns.ts";

/** Milliseconds for each device of a workspace in which changes are gathered: everybody answers with a request. */
const gatheringTimeForEach = 2;

interface Change {
  /** Place of the latest one. */
  seq: number;
  /** The connection that made all of it, which knows already. */
  madeBy: string | null;
}

/** Tells the devices of a workspace that documents changed: of one change at once, while more come of all together. */
export class ChangeRelay {
  readonly #streams: Streams;
  /** What changed in each workspace since its devices were told last. */
  readonly #waiting = new Map<Id, Change | null>();

  constructor(streams: Streams) {
    this.#streams = streams;
  }

  /** To be called after the change is committed. */
  tell(teamId: Id, seq: number, connectionId?: string | null): void {
    const madeBy = connectionId ?? null;
    const waiting = this.#waiting.get(teamId);
    if (waiting === undefined) void this.#send(teamId, { seq, madeBy });
    else this.#waiting.set(teamId, { seq, madeBy: waiting && waiting.madeBy !== madeBy ? null : madeBy });
  }

  async #send(teamId: Id, { seq, madeBy }: Change): Promise<void> {
    this.#waiting.set(teamId, null);
    const connections = this.#streams.in(teamId);
    const text = eventText("changed", { seq });
    const writeToOthers = function* () {
      for (const { id, write } of connections) {
        if (id !== madeBy) write(text);
        yield;
      }
    };
    await inTurns(writeToOthers());
    setTimeout(() => {
      const next = this.#waiting.get(teamId);
      if (next) void this.#send(teamId, next);
      else this.#waiting.delete(teamId);
    }, gatheringTimeForEach * connections.length).unref();
  }
}
