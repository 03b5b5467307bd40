import type { Cursor, Id } from "../../src/api/contract/records.ts";
import { eventText, type StreamConnection, type Streams } from "../frame/streams.ts";

/** Milliseconds in which the cursors of a workspace are gathered; in a large one each turn takes longer. */
const gatheringTime = 40;
const gatheringTimeForEach = 0.2;

/**
 * Shows everybody in a workspace where the others write. One cursor goes out at once. While more come they go
 * together, so that every device is written to a few times a second, however many people type.
 */
export class CursorRelay {
  readonly #streams: Streams;
  /** What moved in each workspace since its last turn, as events by connection. */
  readonly #moved = new Map<Id, Map<string, string>>();

  constructor(streams: Streams) {
    this.#streams = streams;
  }

  move({ id, teamId }: StreamConnection, cursor: Cursor): void {
    const moved = this.#moved.get(teamId);
    if (moved) moved.set(id, eventText("cursor", cursor));
    else this.#sendTurn(teamId, new Map([[id, eventText("cursor", cursor)]]));
  }

  #sendTurn(teamId: Id, moved: ReadonlyMap<string, string>): void {
    const connections = this.#streams.in(teamId);
    const all = [...moved.values()].join("");
    for (const { id, write } of connections) {
      const own = moved.get(id);
      const text = own === undefined ? all : all.replace(own, () => "");
      if (text) write(text);
    }
    const next = new Map<string, string>();
    this.#moved.set(teamId, next);
    const pause = Math.max(gatheringTime, gatheringTimeForEach * connections.length);
    setTimeout(() => {
      if (next.size > 0) this.#sendTurn(teamId, next);
      else this.#moved.delete(teamId);
    }, pause).unref();
  }
}
