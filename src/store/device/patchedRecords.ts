import { refuseNewerForm, spokenForm } from "../../api/contract/spokenForm.ts";
import { type Changes, changesSince, saveOfWhole, withChanges } from "../../model/merge/patchBeside.ts";
import type { SaveTrail, StoredState } from "./deviceStorage.ts";
import type { ValueStore } from "./keyValueDatabase.ts";

/*
 * The records of one value in the browser's database: the whole, the trail of its saves, and what changed since the
 * whole was stored. All of them are read and written in one transaction.
 */

export const browserKey = (key: string) => `norvi-workspace:${key}`;
const trailKey = (key: string) => `norvi-save:${key}`;
const changesKey = (key: string) => `norvi-changes:${key}`;
const formKey = "norvi-form";

/** Of one value: the whole as it is stored, the latest state, and some to spare. */
const mostStates = 4;
/** The notes, what is known of their cloud copy, and the same of the workspace before. */
const mostValues = 4;

interface Marks {
  trail: SaveTrail;
  changes: Changes | undefined;
}

type ReadStore = ValueStore<"readonly"> | ValueStore<"readwrite">;

export async function readMarks(store: ReadStore, key: string): Promise<Marks> {
  const [form, trail, changes] = await Promise.all([
    store.get(formKey),
    store.get(trailKey(key)),
    store.get(changesKey(key)),
  ]);
  refuseNewerForm(form);
  return { trail: (trail as SaveTrail | undefined) ?? [], changes: changes as Changes | undefined };
}

/** Stores a value whole. Without a trail its saves have no names, and nobody finds out who wrote last. */
export async function putWhole(
  store: ValueStore<"readwrite">,
  key: string,
  value: unknown,
  trail?: SaveTrail,
) {
  refuseNewerForm(await store.get(formKey));
  await Promise.all([
    store.put(spokenForm, formKey),
    store.put(value, browserKey(key)),
    trail ? store.put(trail, trailKey(key)) : store.delete(trailKey(key)),
    store.delete(changesKey(key)),
  ]);
}

/**
 * Joins what changed with the whole. A save that comes first ends up in it; all others wait. Throws when it does not
 * fit: pages that have the newest state in memory can still store it whole.
 */
export async function joinChanges(store: ValueStore<"readwrite">, key: string): Promise<void> {
  const { trail, changes } = await readMarks(store, key);
  if (!changes || changes.save !== trail[0]) return;
  const whole = await store.get(browserKey(key));
  const value = withChanges(whole, trail[0], changes, (misfit) => {
    throw misfit;
  });
  await putWhole(store, key, value, trail);
}

/** Puts an entry last, and drops the first when there are too many. */
function keepLast<Value>(entries: Map<string, Value>, name: string, value: Value, most: number): void {
  entries.delete(name);
  entries.set(name, value);
  const [oldest] = entries.keys();
  if (entries.size > most && oldest !== undefined) entries.delete(oldest);
}

/** Reads and writes states, and remembers the latest, so that a page need not read the whole again. */
export class PatchedRecords {
  /** By key, then by the save that stored them. */
  readonly #known = new Map<string, Map<string, unknown>>();

  #recall(key: string, save: string | undefined): unknown {
    const value = this.#known.get(key)?.get(save ?? "");
    if (value) this.remember(key, save, value);
    return value;
  }

  /** Only for what a save did store: the next patch is made for it. */
  remember(key: string, save: string | undefined, value: unknown): void {
    if (save === undefined) return;
    const states = this.#known.get(key) ?? new Map<string, unknown>();
    keepLast(states, save, value, mostStates);
    keepLast(this.#known, key, states, mostValues);
  }

  /** The next write then stores the whole. */
  forget(key: string): void {
    this.#known.delete(key);
  }

  async read(store: ReadStore, key: string): Promise<StoredState> {
    const { trail, changes } = await readMarks(store, key);
    const [newest] = trail;
    const save = saveOfWhole(newest, changes);
    const whole = this.#recall(key, save) ?? (await store.get(browserKey(key))) ?? null;
    this.remember(key, save, whole);
    // Without a whole to make a patch for, the next write stores all of it anew.
    const forget = () => this.forget(key);
    const value = this.#recall(key, newest) ?? withChanges(whole, newest, changes, forget);
    this.remember(key, newest, value);
    return { value, trail };
  }

  /** Writes what changed, or the whole where that is little more; answers how long the patch is by now. */
  async write(store: ValueStore<"readwrite">, key: string, { value, trail }: StoredState): Promise<number> {
    const { trail: stored, changes } = await readMarks(store, key);
    const [save = ""] = trail;
    const wholeSave = saveOfWhole(stored[0], changes);
    const whole = this.#recall(key, wholeSave);
    const news = whole && wholeSave ? changesSince({ save: wholeSave, value: whole }, save, value) : null;
    if (!news) {
      await putWhole(store, key, value, trail);
      return 0;
    }
    await Promise.all([
      store.put(spokenForm, formKey),
      store.put(news, changesKey(key)),
      store.put(trail, trailKey(key)),
    ]);
    return news.patch.length;
  }
}
