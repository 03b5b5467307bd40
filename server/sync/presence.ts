import type { Id, Presence } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import type { StreamConnection } from "../frame/streams.ts";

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
  #announcing = new Set<Id>();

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
    if (this.#announcing.has(teamId)) return;
    this.#announcing.add(teamId);
    const size = this.#server.streams.in(teamId).length;
    const pause = Math.min(longestPause, gatheringTime * Math.max(1, (size / crowd) ** 2));
    setTimeout(() => {
      this.#announcing.delete(teamId);
      const isAnyoneThere = this.#server.db.open && this.#server.streams.in(teamId).length > 0;
      if (isAnyoneThere) this.#server.streams.send(teamId, "presence", { presence: this.of(teamId) });
    }, pause).unref();
  }
}
