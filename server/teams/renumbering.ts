import { randomUUID } from "node:crypto";
import type { Database } from "better-sqlite3";
import type { Id, Ms, Restore } from "../../src/api/contract/records.ts";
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

/**
 * The backup is as new as the last thing in it that says who is in a workspace: of everybody who came later it knows
 * nothing, and whoever was removed before stays so.
 */
function noteRestore(db: Database, now: Ms): void {
  db.prepare(
    `INSERT INTO restores (backup_at, restored_at) SELECT max(at), @now FROM (
       SELECT at FROM last_removal UNION ALL SELECT joined_at FROM members) WHERE at <= @now HAVING max(at) < @now`,
  ).run({ now });
}

/** The times that devices alone know of, since the server was brought back from an older backup. */
export const findRestores = (db: Database): Restore[] =>
  db
    .prepare<[], Restore>(
      "SELECT backup_at AS backupAt, restored_at AS restoredAt FROM restores ORDER BY restored_at DESC LIMIT 20",
    )
    .all();

/** How far a restored server jumps ahead of everything that devices can have seen of the lost state. */
const seqJump = 1_000_000;
const versionJump = 1_000;

/**
 * Makes devices fetch the state of a restored backup instead of skipping versions that they think they know, and names
 * the restore: by that they know to join it with what they hold.
 */
export function renewAfterRestoring(db: Database, now: Ms = Date.now()): void {
  const documentsOf = db.prepare<[Id], number>("SELECT rowid FROM docs WHERE team = ? ORDER BY seq").pluck();
  const renew = db.prepare("UPDATE docs SET seq = ?, version = version + ? WHERE rowid = ?");
  db.transaction(() => {
    noteRestore(db, now);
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
