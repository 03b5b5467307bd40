import { randomUUID } from "node:crypto";
import type { Database } from "better-sqlite3";
import type { Id } from "../../src/api/contract/records.ts";
import type { ServerContext } from "../frame/context.ts";
import { changeInTurns } from "../frame/rowsInTurns.ts";

/**
 * Gives every document of a workspace a new place at the end, in the present order, so that all devices fetch
 * them again. Answers whether all of them have one.
 */
export function sendOutAgain(server: ServerContext, teamId: Id): Promise<boolean> {
  const { db } = server;
  const count = "UPDATE teams SET counter = counter + 1 WHERE id = ? RETURNING counter";
  const nextPlace = db.prepare<[Id], number>(count).pluck();
  const firstOf = db
    .prepare<[Id, number], number>("SELECT rowid FROM docs WHERE team = ? AND seq <= ? ORDER BY seq LIMIT 1")
    .pluck();
  const move = db.prepare<[number | undefined, number]>("UPDATE docs SET seq = ? WHERE rowid = ?");
  const last = db.prepare<[Id], number>("SELECT counter FROM teams WHERE id = ?").pluck().get(teamId) ?? 0;
  return changeInTurns(server, () => {
    const document = firstOf.get(teamId, last);
    if (document === undefined) return false;
    move.run(nextPlace.get(teamId), document);
    return true;
  });
}

/** How far a restored server jumps ahead of everything that devices can have seen of the lost state. */
const seqJump = 1_000_000;
const versionJump = 1_000;

/**
 * Makes devices fetch the state of a restored backup instead of skipping versions that they think they know, and names
 * the restore: by that they know to join it with what they hold.
 */
export function renewAfterRestoring(db: Database): void {
  const documentsOf = db.prepare<[Id], number>("SELECT rowid FROM docs WHERE team = ? ORDER BY seq").pluck();
  const renew = db.prepare("UPDATE docs SET seq = ?, version = version + ? WHERE rowid = ?");
  db.transaction(() => {
    db.prepare("UPDATE teams SET restored = ?").run(randomUUID());
    const teams = db.prepare<[], { id: Id; counter: number }>("SELECT id, counter FROM teams");
    for (const { id, counter } of teams.all()) {
      const documents = documentsOf.all(id);
      const before = counter + seqJump - documents.length;
      for (const [index, rowid] of documents.entries()) renew.run(before + index + 1, versionJump, rowid);
      db.prepare("UPDATE teams SET counter = ? WHERE id = ?").run(counter + seqJump, id);
    }
  })();
}
