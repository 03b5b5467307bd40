import { randomTail } from "../../src/model/ids.ts";
import { second } from "../frame/clock.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { answeredAlready } from "../frame/requests.ts";
import { eventText, type StreamConnection } from "../frame/streams.ts";
import type { Membership } from "../teams/rights.ts";
import type { PresenceBoard } from "./presence.ts";

/** Devices hang up after 75 seconds without a byte. */
const pingEvery = 25 * second;
/** A device that takes no more is let go; it comes back and pulls. */
const longestBacklog = 1024 * 1024;

/** Keeps the request open and tells the device what happens in the workspace until either side leaves. */
export function openEventStream(
  server: ServerContext,
  presence: PresenceBoard,
  request: Request,
  { team, user, sessionId }: Membership,
): Response {
  const { outgoing } = request.env;
  const connection: StreamConnection = {
    id: `con_${randomTail(20)}`,
    teamId: team.id,
    userId: user.id,
    sessionId,
    write(text) {
      if (outgoing.writableEnded || outgoing.destroyed) return;
      outgoing.write(text);
      if (outgoing.writableLength > longestBacklog) outgoing.destroy();
    },
    end: () => void outgoing.end(),
    cut: () => void outgoing.destroy(),
  };
  outgoing.writeHead(200, {
    "Content-Type": "text/event-stream",
    "Cache-Control": "no-store",
    "X-Accel-Buffering": "no",
  });
  server.streams.add(connection);
  connection.write(eventText("hello", { connectionId: connection.id, presence: presence.of(team.id) }));
  presence.announce(team.id);

  const pings = setInterval(() => connection.write(": ping\n\n"), pingEvery);
  outgoing.on("error", () => outgoing.destroy());
  outgoing.on("close", () => {
    clearInterval(pings);
    server.streams.remove(connection);
    presence.announce(team.id);
  });
  return answeredAlready;
}
