/*
 * SQLite first writes to a log and moves it into the database later, by default inside whatever change makes
 * the log long: people would wait for the disk. This thread does it every second instead. It is plain
 * JavaScript because threads start without the loader that the server runs with.
 */
import { parentPort, workerData } from "node:worker_threads";
import Sqlite from "better-sqlite3";

/** Pages of 4 KiB. */
const longestLog = 16_000;

const db = new Sqlite(workerData);
db.pragma("synchronous = FULL");
const timer = setInterval(() => {
  try {
    const [{ log }] = db.pragma("wal_checkpoint(PASSIVE)");
    if (log <= longestLog) return;
    // Changes that come meanwhile keep the log from beginning anew. After a second, shorter pass they are
    // few, and the server moves them itself.
    db.pragma("wal_checkpoint(PASSIVE)");
    parentPort?.postMessage("rest");
  } catch {
    // A full disk, or another program at work: one of the next seconds will do.
  }
}, 1000);
parentPort?.once("message", () => {
  clearInterval(timer);
  db.close();
});
