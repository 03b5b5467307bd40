import { existsSync, mkdirSync, readdirSync, readFileSync, statfsSync, statSync } from "node:fs";
import { dirname, join } from "node:path";
import { Worker } from "node:worker_threads";
import Sqlite, { type Database } from "better-sqlite3";
import { systemCodeOf } from "./apiError.ts";
import { keepStatements } from "./keptStatements.ts";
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
 * Milliseconds to wait while another process writes. The whole process waits with it: devices try again
 * later, everybody else goes on.
 */
const longestWait = 250;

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

/**
 * Lets what was deleted leave the file (frame/checkpoints.mjs does it). A database from before is written anew for it,
 * once: some seconds for each gigabyte, where the disk has room for a second one. To be called before anybody comes.
 */
export function giveRoomBack(db: Database): void {
  const incremental = 2;
  if (db.memory || db.pragma("auto_vacuum", { simple: true }) === incremental) return;
  const { bavail, bsize } = statfsSync(dirname(db.name));
  if (bavail * bsize < 3 * statSync(db.name).size) return;
  db.pragma(`auto_vacuum = ${incremental}`);
  db.exec("VACUUM");
}

function prepareDatabase(db: Database): void {
  db.pragma("journal_mode = WAL");
  // A device never sends again what was answered: it must survive a power cut.
  db.pragma("synchronous = FULL");
  db.pragma("foreign_keys = ON");
  db.pragma("secure_delete = ON");
  migrate(db);
  db.pragma(`busy_timeout = ${longestWait}`);
  keepStatements(db);
  // Another process may write, too: whoever reads first and writes then would be refused when it came in between.
  const transaction = db.transaction.bind(db);
  db.transaction = ((work) => transaction(work).immediate) as Database["transaction"];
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
