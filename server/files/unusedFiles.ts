import { rm } from "node:fs/promises";
import type { Database, Statement } from "better-sqlite3";
import type { Hash, Id, Ms } from "../../src/api/contract/records.ts";
import { day } from "../frame/clock.ts";
import type { ServerContext } from "../frame/context.ts";
import { changeInTurns } from "../frame/rowsInTurns.ts";
import { atOnce, inTurns } from "../frame/turns.ts";
import { inFileTurn, storedFilePath } from "./fileStore.ts";

/*
 * Files that nobody uses any more are marked first. They stay for a month: somebody may bring a page back, or
 * an earlier version of one, and its pictures with it.
 */

const keptFor = 30 * day;
/** Files come before the pages that show them, and a device may know less than the one that uploads. */
const newFor = day;

interface FileRow {
  hash: Hash;
  created_at: Ms;
  unused_since: Ms | null;
}

/** Which files a workspace uses, as far as it is known now. */
export interface FileUse {
  /** Whether its own devices say so, since the server cannot read it. */
  isEncrypted: boolean;
  has(hash: Hash): boolean;
}

const refStart = Buffer.from("norvi-file:");
const hashLength = 64;
/** So many names are read in one go. */
const namesAtOnce = 1000;

/** The files that the documents of a readable workspace name, those of its trash included. */
class NamedFiles implements FileUse {
  readonly isEncrypted = false;
  readonly #teamId: Id;
  readonly #next: Statement<[Id, number], { seq: number; data: Buffer | null }>;
  /** Files that came before this began; false until a document names them. Texts can name any number of others. */
  readonly #files: Map<Hash, boolean>;
  #seq = 0;

  constructor(db: Database, teamId: Id) {
    this.#teamId = teamId;
    const hashes = db.prepare<[Id], Hash>("SELECT hash FROM files WHERE team = ?").pluck().all(teamId);
    this.#files = new Map(hashes.map((hash) => [hash, false]));
    this.#next = db.prepare(
      "SELECT seq, CAST(data AS BLOB) AS data FROM docs WHERE team = ? AND seq > ? ORDER BY seq LIMIT 1",
    );
  }

  /**
   * Reads on in the order of changes: a page that moves to the trash meanwhile, or a picture to another page,
   * comes again at the end and is never missed.
   */
  *read(): Generator<undefined, void> {
    for (;;) {
      const document = this.#next.get(this.#teamId, this.#seq);
      if (!document) return;
      this.#seq = document.seq;
      if (document.data) yield* this.#readText(document.data);
      yield;
    }
  }

  *#readText(text: Buffer): Generator<undefined, void> {
    let names = 0;
    for (let at = text.indexOf(refStart); at !== -1; at = text.indexOf(refStart, at)) {
      at += refStart.length;
      const hash = text.toString("latin1", at, at + hashLength);
      if (this.#files.has(hash)) this.#files.set(hash, true);
      if (++names % namesAtOnce === 0) yield;
    }
  }

  has(hash: Hash): boolean {
    // Whoever asks is about to act on the answer, and somebody may have written since.
    atOnce(this.read());
    // What came since is new, and stays.
    return this.#files.get(hash) ?? true;
  }
}

/** What a readable workspace uses. */
export async function namedFiles({ db }: ServerContext, teamId: Id): Promise<FileUse> {
  const files = new NamedFiles(db, teamId);
  await inTurns(files.read());
  return files;
}

/**
 * Takes the mark from files that are used again and deletes those whose time is over; with `marksMore` it also
 * marks the others that are not used any more, and answers how many.
 */
export async function cleanUpFiles(
  server: ServerContext,
  teamId: Id,
  inUse: FileUse,
  { marksMore }: { marksMore: boolean },
): Promise<number> {
  const { db, clock } = server;
  const now = clock.now();
  const next = db.prepare<[Id, Hash], FileRow>(
    "SELECT hash, created_at, unused_since FROM files WHERE team = ? AND hash > ? ORDER BY hash LIMIT 1",
  );
  const mark = db.prepare<[Ms | null, Id, Hash]>(
    "UPDATE files SET unused_since = ? WHERE team = ? AND hash = ?",
  );
  const due: Hash[] = [];
  let marked = 0;
  let last = "";
  await changeInTurns(server, () => {
    const file = next.get(teamId, last);
    if (!file) return false;
    last = file.hash;
    const { unused_since: since } = file;
    if (inUse.has(file.hash)) {
      if (since !== null) mark.run(null, teamId, file.hash);
    } else if (since !== null) {
      if (since <= now - keptFor) due.push(file.hash);
    } else if (marksMore && file.created_at <= now - newFor) {
      mark.run(now, teamId, file.hash);
      marked++;
    }
    return true;
  });

  // Somebody may have uploaded the file again meanwhile, or encrypted the workspace.
  const forget = db.prepare<[Id, Hash, Ms, number]>(
    `DELETE FROM files WHERE team = ? AND hash = ? AND unused_since <= ?
       AND EXISTS (SELECT 1 FROM teams WHERE id = files.team AND encrypted = ?)`,
  );
  for (const hash of due) {
    if (server.jobs.isStopping) break;
    await inFileTurn(teamId, async () => {
      if (inUse.has(hash)) return;
      const { changes } = forget.run(teamId, hash, now - keptFor, inUse.isEncrypted ? 1 : 0);
      if (changes > 0) await rm(storedFilePath(server, teamId, hash), { force: true });
    });
  }
  return marked;
}

/**
 * Looks once more for every file that was marked in a readable workspace: one that is used again is kept, and
 * the others go when their time is over. Nobody but its devices can say that of an encrypted workspace.
 */
export async function settleUnusedFiles(server: ServerContext): Promise<void> {
  const teams = server.db
    .prepare<[], { id: Id }>(
      "SELECT id FROM teams WHERE files_held > 0 AND encrypted = 0 AND deleted_at IS NULL",
    )
    .all();
  for (const { id } of teams) {
    if (server.jobs.isStopping) return;
    await cleanUpFiles(server, id, await namedFiles(server, id), { marksMore: false });
  }
}
