import type { Id } from "../../src/api/contract/records.ts";
import type { Request, ServerContext } from "../frame/context.ts";
import { clientAddress } from "../frame/requests.ts";

/** What is kept of a client address: enough to know it again, not to read it. */
function placeOf(server: ServerContext, request: Request, userId: Id): string {
  return server.serverKey.keyedFingerprint(`place ${userId} ${clientAddress(server, request)}`);
}

/** Notes that somebody is signed in at the client address a request comes from. */
export function rememberPlace(server: ServerContext, request: Request, userId: Id): void {
  server.db
    .prepare(
      `INSERT INTO sign_in_places (user, place, last_used_at) VALUES (?, ?, ?)
       ON CONFLICT DO UPDATE SET last_used_at = excluded.last_used_at`,
    )
    .run(userId, placeOf(server, request, userId), server.clock.now());
}

export function isKnownPlace(server: ServerContext, request: Request, userId: Id): boolean {
  const find = server.db.prepare("SELECT 1 FROM sign_in_places WHERE user = ? AND place = ?");
  return find.get(userId, placeOf(server, request, userId)) !== undefined;
}
