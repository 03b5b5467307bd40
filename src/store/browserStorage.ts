import type { IDBPDatabase } from "idb";
import {
  type DeviceStorage,
  type SaveMarks,
  StoredElsewhere,
  type StoredState,
  unreadableNotes,
} from "./deviceStorage.ts";
import { kvTransaction, openedKeyValueDb, openKeyValueDb, putAtOnce } from "./keyValueDatabase.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "./localEntries.ts";
import { adoptOlderWorkspace } from "./olderWorkspace.ts";

/** Set once the database has held notes: if it cannot be opened later, they are not gone. */
const databaseUsedKey = "norvi-database-used";
const noMarks: SaveMarks = { mark: "", from: "" };

export const browserKey = (key: string) => `norvi-workspace:${key}`;
const marksKey = (key: string) => `norvi-save:${key}`;

async function readMarks(db: IDBPDatabase, key: string): Promise<SaveMarks> {
  return (await kvTransaction(db, "readonly", (store) => store.get(marksKey(key)))) ?? noMarks;
}

/** Writes a value with its marks; given marks must follow those that are stored. */
async function put(db: IDBPDatabase, key: string, value: unknown, marks?: SaveMarks): Promise<void> {
  await kvTransaction(db, "readwrite", async (store) => {
    if (marks) {
      const stored: SaveMarks = (await store.get(marksKey(key))) ?? noMarks;
      if (stored.mark !== marks.from) throw new StoredElsewhere();
    }
    await Promise.all([
      store.put(value, browserKey(key)),
      marks ? store.put(marks, marksKey(key)) : store.delete(marksKey(key)),
    ]);
  });
  keepLocalEntry(databaseUsedKey, "1");
  removeLocalEntry(browserKey(key));
}

/** An entry in local storage was written while the database was out of reach, so it is the newer one. */
async function moveLocalEntry(db: IDBPDatabase, key: string, value: unknown): Promise<SaveMarks> {
  try {
    await put(db, key, value);
    return noMarks;
  } catch (error) {
    console.error("Notes stay in local storage", error);
    return readMarks(db, key);
  }
}

async function readState(key: string): Promise<StoredState> {
  const db = await openKeyValueDb();
  const entry = readLocalEntry(browserKey(key));
  if (entry !== null) {
    const value: unknown = JSON.parse(entry);
    return { value, ...(db ? await moveLocalEntry(db, key, value) : noMarks) };
  }
  if (!db) {
    if (readLocalEntry(databaseUsedKey)) throw new Error("The browser's database cannot be opened");
    return { value: null, ...noMarks };
  }
  const [value, marks] = await kvTransaction(db, "readonly", (store) =>
    Promise.all([store.get(browserKey(key)), store.get(marksKey(key))]),
  );
  if (value) keepLocalEntry(databaseUsedKey, "1");
  return { value: value ?? null, ...(marks ?? noMarks) };
}

async function read(key: string): Promise<StoredState> {
  try {
    return await readState(key);
  } catch (cause) {
    throw new Error(unreadableNotes, { cause });
  }
}

/**
 * Keeps values in the browser's database, pictures inline, and in local storage while the database
 * cannot be opened. Tabs tell each other of saves by the key alone.
 */
export function createBrowserStorage(channel = new BroadcastChannel("norvi-saves")): DeviceStorage {
  const write = async (key: string, value: unknown, marks?: SaveMarks) => {
    const db = await openKeyValueDb();
    if (db) await put(db, key, value, marks);
    else localStorage.setItem(browserKey(key), JSON.stringify(value));
    channel.postMessage(key);
  };
  return {
    savesBlock: true,
    read,
    async readMark(key) {
      const db = await openKeyValueDb();
      return db ? (await readMarks(db, key)).mark : "";
    },
    write,
    async writeNow(key, value, marks) {
      const db = openedKeyValueDb();
      if (!db) return write(key, value);
      const written = putAtOnce(db, [
        [browserKey(key), value],
        [marksKey(key), marks],
      ]);
      // Once for a page that ends here, and once when the value is certain to be found.
      channel.postMessage(key);
      await written;
      removeLocalEntry(browserKey(key));
      channel.postMessage(key);
    },
    adoptOlderWorkspace: (owner) => adoptOlderWorkspace(owner, (workspace) => write(owner, workspace)),
    onChanged(callback) {
      const hear = ({ data }: MessageEvent) => {
        if (typeof data === "string") callback(data, () => read(data));
      };
      channel.addEventListener("message", hear);
      return () => channel.removeEventListener("message", hear);
    },
  };
}
