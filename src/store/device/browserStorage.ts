import type { IDBPDatabase } from "idb";
import { NewerForm } from "../../api/contract/spokenForm.ts";
import { longestPatch } from "../../model/merge/patchBeside.ts";
import type { Workspace } from "../../model/records.ts";
import { merging } from "../merging.ts";
import {
  type DeviceStorage,
  type EarlierState,
  type SaveTrail,
  StoredElsewhere,
  type StoredState,
  trailLength,
  unreadableNotes,
} from "./deviceStorage.ts";
import { joinInThread } from "./joinInThread.ts";
import { kvTransaction, openedKeyValueDb, openKeyValueDb, putAtOnce } from "./keyValueDatabase.ts";
import {
  forgetLastWords,
  joinLastWords,
  listLastWords,
  packLastWords,
  type StoredWords,
} from "./lastWords.ts";
import { keepLocalEntry, readLocalEntry, removeLocalEntry } from "./localEntries.ts";
import { adoptOlderWorkspace } from "./olderWorkspace.ts";
import { browserKey, PatchedRecords, putWhole, readMarks } from "./patchedRecords.ts";

/** Set once the database has held notes: if it cannot be opened later, they are not gone. */
const databaseUsedKey = "norvi-database-used";

/**
 * Keeps values in the browser's database, pictures inline, and in local storage while the database
 * cannot be opened. Tabs tell each other of saves by the key alone.
 */
export function createBrowserStorage(channel = new BroadcastChannel("norvi-saves")): DeviceStorage {
  const storage = new BrowserStorage(channel);
  return {
    savesBlock: true,
    read: (key) => storage.read(key),
    readTrail: (key) => storage.readTrail(key),
    write: (key, value, trail) => storage.write(key, value, trail),
    leave: (key, save, workspace, earlier) => storage.leave(key, save, workspace, earlier),
    writeNow: (key, value, trail) => storage.write(key, value, trail),
    adoptOlderWorkspace: (owner) =>
      adoptOlderWorkspace(owner, (workspace) => storage.write(owner, workspace)),
    onChanged(callback) {
      const hear = ({ data }: MessageEvent) => {
        if (typeof data === "string") callback(data, () => storage.read(data));
      };
      channel.addEventListener("message", hear);
      return () => channel.removeEventListener("message", hear);
    },
  };
}

class BrowserStorage {
  readonly #channel: BroadcastChannel;
  readonly #records = new PatchedRecords();
  /** What this page left. If it stays, its next write holds all of that and more. */
  readonly #ownWords = new Set<string>();
  /** States that could not be stored here: the save that they go on from, and the words in them. */
  readonly #unstored = new Map<string, { after: string | undefined; words: SaveTrail }>();
  /** Words that nothing could be made of; they stay, and stand in nobody's way. */
  readonly #unreadable = new Set<string>();
  /** Saves wait until the whole has taken up what changed. */
  readonly #joining = new Map<string, Promise<void>>();
  /** How long a patch must be for the next try. */
  readonly #patchToJoin = new Map<string, number>();

  constructor(channel: BroadcastChannel) {
    this.#channel = channel;
  }

  async read(key: string): Promise<StoredState> {
    try {
      return await this.#readState(key);
    } catch (cause) {
      if (cause instanceof NewerForm) throw cause;
      throw new Error(unreadableNotes, { cause });
    }
  }

  async #readState(key: string): Promise<StoredState> {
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
    const [state, words] = await kvTransaction(db, "readonly", (store) =>
      Promise.all([this.#records.read(store, key), listLastWords(store, key)]),
    );
    if (state.value) keepLocalEntry(databaseUsedKey, "1");
    return words.some(({ save }) => !this.#unreadable.has(save))
      ? this.#joinLastWords(db, key, state)
      : state;
  }

  async readTrail(key: string): Promise<SaveTrail> {
    const db = await openKeyValueDb();
    if (!db) return [];
    const [{ trail }, words] = await kvTransaction(db, "readonly", (store) =>
      Promise.all([readMarks(store, key), listLastWords(store, key)]),
    );
    return words.length > 0 ? (await this.read(key)).trail : trail;
  }

  /**
   * Joins what pages left with the stored workspace. Somebody may have saved since, so that this is a state
   * that no page has seen yet. It is the answer also when it cannot be stored: beside what the server has got
   * meanwhile, notes without these words would look as if somebody had deleted them.
   */
  async #joinLastWords(db: IDBPDatabase, key: string, known: StoredState): Promise<StoredState> {
    let [stored, joined] = [known, known];
    try {
      // A transaction does not wait for code.
      await merging.fetch();
      const forget = await kvTransaction(db, "readwrite", async (store) => {
        const words = await listLastWords(store, key);
        stored = await this.#records.read(store, key);
        joined = joinLastWords(stored, words, this.#unreadable);
        if (joined !== stored) await this.#records.write(store, key, shortened(joined));
        return forgetLastWords(
          store,
          words.filter(({ save }) => !this.#unreadable.has(save)),
        );
      });
      forget();
      this.#records.remember(key, joined.trail[0], joined.value);
      return shortened(joined);
    } catch (error) {
      if (error instanceof NewerForm) throw error;
      console.error("What another page left could not be stored yet", error);
      const [save] = joined.trail;
      if (joined !== stored && save !== undefined) {
        const words = joined.trail.slice(0, joined.trail.length - stored.trail.length);
        this.#unstored.set(save, { after: stored.trail[0], words });
      }
      return shortened(joined);
    }
  }

  async write(key: string, value: unknown, trail?: SaveTrail): Promise<void> {
    // What is left while this write waits is newer than its value.
    const own = new Set(this.#ownWords);
    const db = await openKeyValueDb();
    if (!db) localStorage.setItem(browserKey(key), JSON.stringify(value));
    else {
      if (trail) await this.#writeOn(db, key, { value, trail }, own);
      else await replace(db, key, value);
      keepLocalEntry(databaseUsedKey, "1");
      removeLocalEntry(browserKey(key));
    }
    this.#channel.postMessage(key);
  }

  /** Writes a state that goes on from the stored one. */
  async #writeOn(db: IDBPDatabase, key: string, state: StoredState, own: ReadonlySet<string>): Promise<void> {
    const { value, trail } = state;
    await this.#joining.get(key);
    let patchLength = 0;
    const forget = await kvTransaction(db, "readwrite", async (store) => {
      const [{ trail: stored }, words] = await Promise.all([
        readMarks(store, key),
        listLastWords(store, key),
      ]);
      const unstored = this.#unstored.get(trail[1] ?? "");
      const isNext = stored[0] === trail[1] || (unstored && stored[0] === unstored.after);
      if (!isNext) throw new StoredElsewhere();
      const held = new Set([...own, ...trail, ...stored, ...(unstored?.words ?? [])]);
      const isPart = ({ save }: StoredWords) => held.has(save);
      const others = words.filter((left) => !isPart(left) && !this.#ownWords.has(left.save));
      // Reading joins them.
      if (merging.part && others.some(({ save }) => !this.#unreadable.has(save))) throw new StoredElsewhere();
      const parts = words.filter(isPart);
      const unnamed = parts.map(({ save }) => save).filter((save) => !trail.includes(save));
      patchLength = await this.#records.write(store, key, {
        value,
        trail: trail.toSpliced(1, 0, ...unnamed),
      });
      return forgetLastWords(store, parts);
    });
    forget();
    this.#records.remember(key, trail[0], value);
    this.#joinWhenLong(key, patchLength);
  }

  #joinWhenLong(key: string, patchLength: number): void {
    if (patchLength <= (this.#patchToJoin.get(key) ?? longestPatch) || typeof Worker === "undefined") return;
    this.#patchToJoin.set(key, 2 * patchLength);
    const joining = joinInThread(key).then(
      () => void this.#patchToJoin.delete(key),
      (error) => {
        console.error("What changed stays beside the notes", error);
        if (String(error).includes("PatchMisfit")) this.#records.forget(key);
      },
    );
    this.#joining.set(key, joining);
    void joining.then(() => this.#joining.delete(key));
  }

  /** Resolves once it is safe; undefined when the database is not there. */
  leave(
    key: string,
    save: string,
    workspace: Workspace,
    earlier: readonly EarlierState[],
  ): Promise<void> | undefined {
    const db = openedKeyValueDb();
    if (!db) return undefined;
    const { entry, text } = packLastWords(key, save, workspace, earlier);
    this.#ownWords.add(save);
    const tell = () => this.#channel.postMessage(key);
    try {
      localStorage.setItem(entry, text);
      tell();
      return Promise.resolve();
    } catch {
      const written = putAtOnce(db, [[entry, text]]);
      // Once for a page that ends here, and once when the words are certain to be found.
      tell();
      return written.then(tell);
    }
  }
}

const shortened = ({ value, trail }: StoredState) => ({ value, trail: trail.slice(0, trailLength) });

/** Stores a value whoever wrote last; null deletes it, and with it what pages left. */
async function replace(db: IDBPDatabase, key: string, value: unknown): Promise<void> {
  const forget = await kvTransaction(db, "readwrite", async (store) => {
    await putWhole(store, key, value);
    return forgetLastWords(store, value === null ? await listLastWords(store, key) : []);
  });
  forget();
}

/** An entry in local storage was written while the database was out of reach, so it is the newer one. */
async function moveLocalEntry(db: IDBPDatabase, key: string, value: unknown): Promise<SaveTrail> {
  try {
    await replace(db, key, value);
    removeLocalEntry(browserKey(key));
    return [];
  } catch (error) {
    console.error("Notes stay in local storage", error);
    return (await kvTransaction(db, "readonly", (store) => readMarks(store, key))).trail;
  }
}
