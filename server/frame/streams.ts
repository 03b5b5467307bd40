import type { Id, StreamEvents } from "../../src/api/contract/records.ts";

/** One open event stream of a device. */
export interface StreamConnection {
  id: string;
  teamId: Id;
  userId: Id;
  /** The sign-in that opened it. */
  sessionId: Id;
  /** Sends text as it stands. */
  write(text: string): void;
  /** Ends the answer after what was written. */
  end(): void;
  /** Breaks the connection at once. */
  cut(): void;
}

export function eventText<Name extends keyof StreamEvents>(name: Name, data: StreamEvents[Name]): string {
  return `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`;
}

/** Connections that have something in common. */
class Groups {
  readonly #groups = new Map<Id, Set<StreamConnection>>();

  add(id: Id, connection: StreamConnection): void {
    const group = this.#groups.get(id);
    if (group) group.add(connection);
    else this.#groups.set(id, new Set([connection]));
  }

  remove(id: Id, connection: StreamConnection): void {
    const group = this.#groups.get(id);
    group?.delete(connection);
    if (group?.size === 0) this.#groups.delete(id);
  }

  /** In the order in which they were added. */
  of(id: Id): StreamConnection[] {
    return [...(this.#groups.get(id) ?? [])];
  }
}

/**
 * The open event streams of every workspace. Events are hints to look again: send them after the
 * change is committed, never before.
 */
export class Streams {
  readonly #byId = new Map<string, StreamConnection>();
  readonly #byTeam = new Groups();
  readonly #byPerson = new Groups();

  add(connection: StreamConnection): void {
    this.#byId.set(connection.id, connection);
    this.#byTeam.add(connection.teamId, connection);
    this.#byPerson.add(connection.userId, connection);
  }

  remove(connection: StreamConnection): void {
    this.#byId.delete(connection.id);
    this.#byTeam.remove(connection.teamId, connection);
    this.#byPerson.remove(connection.userId, connection);
  }

  find(id: string): StreamConnection | undefined {
    return this.#byId.get(id);
  }

  /** The connections of a workspace, in the order in which they were opened. */
  in(teamId: Id): StreamConnection[] {
    return this.#byTeam.of(teamId);
  }

  all(): StreamConnection[] {
    return [...this.#byId.values()];
  }

  /** Sends an event to a workspace. */
  send<Name extends keyof StreamEvents>(teamId: Id, name: Name, data: StreamEvents[Name]): void {
    const text = eventText(name, data);
    for (const connection of this.in(teamId)) connection.write(text);
  }

  /** Sends an event to every connection of a person, in any workspace. */
  sendToPerson<Name extends keyof StreamEvents>(userId: Id, name: Name, data: StreamEvents[Name]): void {
    const text = eventText(name, data);
    for (const connection of this.#byPerson.of(userId)) connection.write(text);
  }

  /** Tells connections that their workspace is gone for them, and ends them. */
  endRemoved(teamId: Id, userId?: Id): void {
    for (const connection of this.in(teamId)) {
      if (userId !== undefined && connection.userId !== userId) continue;
      connection.write(eventText("removed", {}));
      connection.end();
    }
  }

  /** Ends the streams of sign-ins that ended; the devices learn it when they come back. */
  endSessions(sessionIds: Id[]): void {
    for (const connection of this.all()) if (sessionIds.includes(connection.sessionId)) connection.end();
  }
}
