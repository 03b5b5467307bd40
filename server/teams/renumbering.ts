import type { Database } from "better-sqlite3";
import type { Id } from "../../src/api/contract/records.ts";

/**
 * Gives every document of a workspace a new place after `counter`, in the present order, so that all
 * devices fetch them again.
 */
export function renumberDocuments(db: Database, teamId: Id, counter: number): void {
  const documents = db
    .prepare<[Id], { rowid: number }>("SELECT rowid FROM docs WHERE team = ? ORDER BY seq")
    .all(teamId);
  const place = db.prepare("UPDATE docs SET seq = ? WHERE rowid = ?");
  for (const [index, { rowid }] of documents.entries()) place.run(counter + index + 1, rowid);
  db.prepare("UPDATE teams SET counter = ? WHERE id = ?").run(counter + documents.length, teamId);
}

/** How far a restored server jumps ahead of everything that devices can have seen of the lost state. */
const seqJump = 1_000_000;
const versionJump = 1_000;

/** Makes devices take the state of a restored backup instead of skipping versions that they think they know. */
export function renewAfterRestoring(db: Database): void {
  db.transaction(() => {
    const teams = db.prepare<[], { id: Id; counter: number; documents: number }>(
      "SELECT id, counter, (SELECT count(*) FROM docs WHERE team = teams.id) AS documents FROM teams",
    );
    for (const { id, counter, documents } of teams.all()) {
      renumberDocuments(db, id, counter + seqJump - documents);
    }
    db.prepare("UPDATE docs SET version = version + ?").run(versionJump);
  })();
}
