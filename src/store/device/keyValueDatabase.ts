import { type IDBPDatabase, type IDBPObjectStore, openDB } from "idb";

const databaseName = "norvi";
const storeName = "kv";

export type ValueStore<Mode extends IDBTransactionMode> = IDBPObjectStore<unknown, ["kv"], "kv", Mode>;

let opening: Promise<IDBPDatabase | null> | undefined;
let opened: IDBPDatabase | null = null;

/**
 * The browser's database, opened on first use and kept; null for the whole run when the browser does
 * not let us open it.
 */
export function openKeyValueDb(): Promise<IDBPDatabase | null> {
  opening ??= open().then((db) => {
    opened = db;
    return db;
  });
  return opening;
}

/** The database when it is open already, for moments in which nothing may wait. */
export function openedKeyValueDb(): IDBPDatabase | null {
  return opened;
}

/** Lets the next use open the database again. */
export function closeKeyValueDb(): void {
  opened?.close();
  opened = null;
  opening = undefined;
}

async function open(): Promise<IDBPDatabase | null> {
  try {
    return await new Promise((resolve, reject) => {
      openDB(databaseName, 1, {
        upgrade: (db) => void db.createObjectStore(storeName),
        blocked: () => resolve(null),
        // Another page wants to delete or upgrade the database: do not stand in its way.
        blocking: closeKeyValueDb,
        terminated: closeKeyValueDb,
      }).then(resolve, reject);
    });
  } catch (error) {
    console.error("The browser's database could not be opened", error);
    return null;
  }
}

/**
 * Runs requests in one transaction; their result comes once it is complete. What it writes has reached the disk by
 * then: browsers else leave that to the system, which a power cut can take half a minute of.
 */
export async function kvTransaction<Result, Mode extends "readonly" | "readwrite">(
  db: IDBPDatabase,
  mode: Mode,
  run: (store: ValueStore<Mode>) => Promise<Result>,
): Promise<Result> {
  const transaction = db.transaction(storeName, mode, { durability: "strict" }) as unknown as {
    store: ValueStore<Mode>;
    done: Promise<void>;
    error: DOMException | null;
    abort(): void;
  };
  const done = transaction.done.catch(() => {
    throw transaction.error ?? new Error("The browser refused to save");
  });
  try {
    const result = await run(transaction.store);
    await done;
    return result;
  } catch (error) {
    done.catch(() => {});
    try {
      transaction.abort();
    } catch {
      // The transaction has ended by itself.
    }
    throw transaction.error ?? error;
  }
}

/**
 * Puts records in a transaction that is committed within this call, so that it outlives the page.
 * Resolves when it is complete.
 */
export async function putAtOnce(db: IDBPDatabase, records: [key: string, value: unknown][]): Promise<void> {
  const transaction = db.transaction(storeName, "readwrite");
  const puts = records.map(([key, value]) => transaction.store.put(value, key));
  transaction.commit();
  await Promise.all([...puts, transaction.done]);
}
