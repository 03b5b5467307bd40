import { existsSync, mkdirSync, readdirSync, readFileSync, statfsSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { Worker } from "node:worker_threads";
import Sqlite, { type Database } from "better-sqlite3";
import { systemCodeOf } from "./apiError.ts";
import type { ServerContext } from "./context.ts";
import { keepStatements } from "./keptStatements.ts";
import { changeInTurns } from "./rowsInTurns.ts";
import type { ServerLog } from "./serverLog.ts";

const migrationsFolder = join(import.meta.dirname, "../migrations");

/** The files of server/migrations in the order of their numbers, which begin with 1 and leave none out. */
function readMigrations(): string[] {
  const names = readdirSync(migrationsFolder).filter((name) => name.endsWith(".sql"));
  return names.sort().map((name, index) => {
    if (Number.parseInt(name, 10) !== index + 1) throw new Error(`Migration ${name} is out of order.`);
    return readFileSync(join(migrationsFolder, name), "utf8");
  });
}

function migrate(db: Database): void {
  const migrations = readMigrations();
  const version = db.pragma("user_version", { simple: true }) as number;
  if (version > migrations.length) {
    throw new Error("The data folder was written by a newer version of Ruvel. Update this server.");
  }
  for (let number = version; number < migrations.length; number++) {
    db.transaction(() => {
      db.exec(migrations[number] ?? "");
      db.pragma(`user_version = ${number + 1}`);
    })();
  }
}

/**
 * Milliseconds to wait while another program writes. The whole process waits with it: devices try again
 * later, everybody else goes on.
 */
const longestWait = 25;

/**
 * Opens the database and brings it up to date. Without a path it lives in memory, for tests. Where there must
 * be one already, an empty one is refused: people would find themselves signed out and their devices' notes
 * without a server.
 */
export function openDatabase(path = ":memory:", { mustExist = false } = {}): Database {
  if (mustExist && !existsSync(path)) throw emptyDatabase(path);
  const db = new Sqlite(path);
  try {
    if (mustExist && db.pragma("user_version", { simple: true }) === 0) throw emptyDatabase(path);
    prepareDatabase(db);
    return db;
  } catch (error) {
    db.close();
    throw /^SQLITE_(CORRUPT|NOTADB)/.test(systemCodeOf(error)) ? damagedDatabase(path) : error;
  }
}

const emptyDatabase = (path: string) =>
  new Error(
    `${path} is missing or empty, though this data folder was in use. Restore it from a backup as README.md tells, or choose another RUVEL_DATA to begin anew.`,
  );
const damagedDatabase = (path: string) =>
  new Error(
    `The database ${path} is damaged. Keep a copy of its folder, then restore a backup as README.md tells.`,
  );

/** From so many bytes on people may wonder why the server does not start. */
const longRewrite = 100 * 1024 * 1024;

/**
 * Lets what was deleted leave the file, for `giveRoomBack`. A database from before is written anew for it, once: some
 * seconds for each gigabyte, where the disk has room for that. To be called before anybody comes.
 */
export function letFileShrink(db: Database, log: ServerLog): void {
  const incremental = 2;
  if (db.memory || db.pragma("auto_vacuum", { simple: true }) === incremental) return;
  const { bavail, bsize } = statfsSync(dirname(db.name));
  const { size } = statSync(db.name);
  if (bavail * bsize < 3 * size) return;
  if (size > longRewrite)
    log.write("The database is written anew, once. That takes some seconds for each gigabyte.");
  try {
    db.pragma(`auto_vacuum = ${incremental}`);
    db.exec("VACUUM");
    // Otherwise its log, as long as the file, would take the room until the next start.
    db.pragma("wal_checkpoint(TRUNCATE)");
  } catch (error) {
    // Nobody needs to wait for this: the next start tries again.
    log.failure("making room in the database", error);
  }
}

/** Pages of 4 KiB that the file keeps to grow into, and how many it gives back in one go. */
const keptPages = 4000;
const pagesAtOnce = 50;

/** Gives back to the disk what is free inside the file. */
export async function giveRoomBack(server: ServerContext): Promise<void> {
  const { db } = server;
  const free = (): number => db.pragma("freelist_count", { simple: true }) as number;
  let last = Number.POSITIVE_INFINITY;
  await changeInTurns(server, () => {
    const now = free();
    // A file that cannot shrink stays as it is.
    if (now <= keptPages || now >= last) return false;
    last = now;
    db.pragma(`incremental_vacuum(${pagesAtOnce})`);
    return true;
  });
}

/** Bytes of its log that the database keeps to write in again. */
const longestIdleLog = 64 * 1024 * 1024;

function prepareDatabase(db: Database): void {
  db.pragma("journal_mode = WAL");
  // A device never sends again what was answered: it must survive a power cut.
  db.pragma("synchronous = FULL");
  db.pragma("foreign_keys = ON");
  db.pragma("secure_delete = ON");
  // A long change, such as a restore, makes the log as long as the database: the disk gets that back.
  db.pragma(`journal_size_limit = ${longestIdleLog}`);
  migrate(db);
  db.pragma(`busy_timeout = ${longestWait}`);
  keepStatements(db);
}

/** Starts the thread that moves the log into the database; answers how to end it. */
export function startCheckpoints(db: Database, log: ServerLog): () => Promise<void> {
  const thread = new Worker(new URL("./checkpoints.mjs", import.meta.url), {
    workerData: db.name,
    execArgv: [],
  });
  const ended = new Promise<void>((resolve) => thread.once("exit", () => resolve()));
  const usual = db.pragma("wal_autocheckpoint", { simple: true });
  db.pragma("wal_autocheckpoint = 0");
  thread.on("message", () => db.pragma("wal_checkpoint(PASSIVE)"));
  thread.on("error", (error) => {
    log.failure("the thread for the database's log", error);
    db.pragma(`wal_autocheckpoint = ${usual}`);
  });
  return async () => {
    thread.postMessage("end");
    await ended;
  };
}

/**
 * Keeps a second process off the data folder. The lock is the operating system's own, on a file made for
 * it, so that nothing is left behind when the process dies.
 */
export function lockDataFolder(dataFolder: string): () => void {
  // Other accounts of the machine have no business with people's notes.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const lock = new Sqlite(join(dataFolder, "ruvel.lock"), { timeout: 0 });
  try {
    lock.exec("BEGIN EXCLUSIVE");
  } catch {
    lock.close();
    throw new Error(
      `Another Ruvel server is using ${dataFolder}. Stop it first, or choose another RUVEL_DATA.`,
    );
  }
  return () => lock.close();
}
