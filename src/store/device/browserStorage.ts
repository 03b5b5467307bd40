import type { IDBPDatabase } from "idb";
import { newId } from "../../model/ids.ts";
import type { Workspace } from "../../model/records.ts";
import { merging } from "../merging.ts";
import {
  type DeviceStorage,
  type SaveTrail,
  StoredElsewhere,
  type StoredState,
  trailLength,
  unreadableNotes,
} from "./deviceStorage.ts";
import {
  kvTransaction,
  openedKeyValueDb,
  openKeyValueDb,
  putAtOnce,
  type ValueStore,
} from "./keyValueDatabase.ts";
import { forgetLastWords, keepLastWords, listLastWords, withLastWords } from "./lastWords.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "./localEntries.ts";
import { adoptOlderWorkspace } from "./olderWorkspace.ts";

/** Set once the database has held notes: if it cannot be opened later, they are not gone. */
const databaseUsedKey = "norvi-database-used";

const browserKey = (key: string) => `norvi-workspace:${key}`;
const trailKey = (key: string) => `norvi-save:${key}`;

async function readTrail(db: IDBPDatabase, key: string): Promise<SaveTrail> {
  return (await kvTransaction(db, "readonly", (store) => store.get(trailKey(key)))) ?? [];
}

/**
 * Joins what pages left with the stored workspace. Somebody may have saved since, so that this is a state
 * that no page has seen yet. Words that cannot be joined now stay, and stand in nobody's way.
 */
async function storeLastWords(db: IDBPDatabase, key: string, saves = listLastWords(key)): Promise<void> {
  for (const save of saves) {
    try {
      // A transaction does not wait for code.
      await merging.fetch();
      await kvTransaction(db, "readwrite", (store) => joinLastWords(store, key, save));
      forgetLastWords(key, save);
    } catch (error) {
      console.error("What another page left stays in local storage", error);
    }
  }
}

async function joinLastWords(store: ValueStore<"readwrite">, key: string, save: string): Promise<void> {
  const trail = ((await store.get(trailKey(key))) ?? []) as SaveTrail;
  if (trail.includes(save)) return;
  const stored = ((await store.get(browserKey(key))) ?? null) as Workspace | null;
  const joined = withLastWords(stored, trail, key, save);
  if (!joined) return;
  await Promise.all([
    store.put(joined, browserKey(key)),
    store.put([newId("save"), save, ...trail].slice(0, trailLength), trailKey(key)),
  ]);
}

/**
 * Writes a value with its trail, which must go on from the one that is stored. `left` are saves that
 * were never stored themselves, but are part of this one.
 */
async function put(
  db: IDBPDatabase,
  key: string,
  value: unknown,
  trail?: SaveTrail,
  left: string[] = [],
): Promise<void> {
  await kvTransaction(db, "readwrite", async (store) => {
    if (trail) {
      const stored: SaveTrail = (await store.get(trailKey(key))) ?? [];
      if (stored[0] !== trail[1]) throw new StoredElsewhere();
    }
    await Promise.all([
      store.put(value, browserKey(key)),
      trail ? store.put(trail.toSpliced(1, 0, ...left), trailKey(key)) : store.delete(trailKey(key)),
    ]);
  });
  keepLocalEntry(databaseUsedKey, "1");
  removeLocalEntry(browserKey(key));
}

/** An entry in local storage was written while the database was out of reach, so it is the newer one. */
async function moveLocalEntry(db: IDBPDatabase, key: string, value: unknown): Promise<SaveTrail> {
  try {
    await put(db, key, value);
    return [];
  } catch (error) {
    console.error("Notes stay in local storage", error);
    return readTrail(db, key);
  }
}

async function readState(key: string): Promise<StoredState> {
  const db = await openKeyValueDb();
  const entry = readLocalEntry(browserKey(key));
  if (entry !== null) {
    const value: unknown = JSON.parse(entry);
    return { value, trail: db ? await moveLocalEntry(db, key, value) : [] };
  }
  if (!db) {
    if (readLocalEntry(databaseUsedKey)) throw new Error("The browser's database cannot be opened");
    return { value: null, trail: [] };
  }
  await storeLastWords(db, key);
  const [value, trail] = await kvTransaction(db, "readonly", (store) =>
    Promise.all([store.get(browserKey(key)), store.get(trailKey(key))]),
  );
  if (value) keepLocalEntry(databaseUsedKey, "1");
  return { value: value ?? null, trail: trail ?? [] };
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
  /** What this page left. If it stays, its next write holds all of that and more. */
  const ownSaves = new Set<string>();

  async function write(key: string, value: unknown, trail?: SaveTrail): Promise<void> {
    const saves = listLastWords(key);
    const own = saves.filter((save) => ownSaves.has(save));
    const others = saves.filter((save) => !ownSaves.has(save));
    const db = await openKeyValueDb();
    if (db) {
      if (trail) await storeLastWords(db, key, others);
      await put(db, key, value, trail, own);
    } else localStorage.setItem(browserKey(key), JSON.stringify(value));
    for (const save of value === null ? saves : own) forgetLastWords(key, save);
    channel.postMessage(key);
  }

  return {
    savesBlock: true,
    read,
    async readTrail(key) {
      const db = await openKeyValueDb();
      if (!db) return [];
      await storeLastWords(db, key);
      return readTrail(db, key);
    },
    write,
    leave(key, save, value, earlier) {
      if (!openedKeyValueDb() || !keepLastWords(key, save, value, earlier)) return false;
      ownSaves.add(save);
      channel.postMessage(key);
      return true;
    },
    async writeNow(key, value, trail) {
      const db = openedKeyValueDb();
      if (!db) return write(key, value);
      const own = listLastWords(key).filter((save) => ownSaves.has(save));
      const written = putAtOnce(db, [
        [browserKey(key), value],
        [trailKey(key), trail.toSpliced(1, 0, ...own)],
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
