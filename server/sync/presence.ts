import type { Id, Presence } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import { eventText, type StreamConnection } from "../frame/streams.ts";
import { inTurns } from "../frame/turns.ts";

/** People come in crowds after a restart: they are told about each other together. */
const gatheringTime = 50;
/** From this many on the pauses grow with the work: everybody is told about everybody. */
const crowd = 100;
const longestPause = 5000;

/** Who is in a workspace now, and on which pages. Lives in memory, as long as the streams do. */
export class PresenceBoard {
  #server: ServerContext;
  #pages = new WeakMap<StreamConnection, { pageId: Id; turn: number }>();
  #turn = 0;
  /** The workspaces that are being told, and whether something changed since that began. */
  readonly #changed = new Map<Id, boolean>();

  constructor(server: ServerContext) {
    this.#server = server;
  }

  /** One entry for each person with an open stream, the page they opened last standing first. */
  of(teamId: Id): Presence[] {
    const connections = this.#server.streams.in(teamId);
    const names = this.#server.db
      .prepare<[string], { id: Id; name: string }>(
        "SELECT id, name FROM users WHERE id IN (SELECT value FROM json_each(?))",
      )
      .all(JSON.stringify(connections.map(({ userId }) => userId)));
    const nameOf = new Map(names.map(({ id, name }) => [id, name]));
    const pagesOf = new Map<Id, { pageId: Id; turn: number }[]>();
    for (const connection of connections) {
      const pages = pagesOf.get(connection.userId) ?? [];
      const page = this.#pages.get(connection);
      if (page) pages.push(page);
      pagesOf.set(connection.userId, pages);
    }
    return Array.from(pagesOf, ([userId, pages]) => {
      const newestFirst = pages.sort((one, other) => other.turn - one.turn).map(({ pageId }) => pageId);
      return { userId, name: nameOf.get(userId) ?? "", pageIds: [...new Set(newestFirst)] };
    });
  }

  setPage(connection: StreamConnection, pageId: Id | null): void {
    if (pageId === null) this.#pages.delete(connection);
    else this.#pages.set(connection, { pageId, turn: ++this.#turn });
    this.announce(connection.teamId);
  }

  /** Tells everybody in a workspace who is there, shortly. */
  announce(teamId: Id): void {
    const isUnderWay = this.#changed.has(teamId);
    this.#changed.set(teamId, true);
    if (isUnderWay) return;
    const size = this.#server.streams.in(teamId).length;
    const pause = Math.min(longestPause, gatheringTime * Math.max(1, (size / crowd) ** 2));
    setTimeout(() => void this.#tell(teamId), pause).unref();
  }

  async #tell(teamId: Id): Promise<void> {
    const { db, streams } = this.#server;
    this.#changed.set(teamId, false);
    const connections = db.open ? streams.in(teamId) : [];
    if (connections.length > 0) {
      const text = eventText("presence", { presence: this.of(teamId) });
      await inTurns(writeToEach(connections, text));
    }
    const hasChanged = this.#changed.get(teamId);
    this.#changed.delete(teamId);
    if (hasChanged) this.announce(teamId);
  }
}

function* writeToEach(connections: StreamConnection[], text: string): Generator<undefined, void> {
  for (const { write } of connections) {
    write(text);
    yield;
  }
}
