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

/** Of the notes and of what is known of their cloud copy: the whole as it is stored, the latest state, and some to spare. */
const mostKnown = 10;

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

/** Joins what changed with the whole. A save that comes first ends up in it; all others wait. */
export async function joinChanges(store: ValueStore<"readwrite">, key: string): Promise<void> {
  const { trail, changes } = await readMarks(store, key);
  if (!changes || changes.save !== trail[0]) return;
  const whole = await store.get(browserKey(key));
  await putWhole(store, key, withChanges(whole, trail[0], changes), trail);
}

/** Reads and writes states, and remembers the latest, so that a page need not read the whole again. */
export class PatchedRecords {
  readonly #known = new Map<string, unknown>();

  #recall(save: string | undefined): unknown {
    if (save === undefined || !this.#known.has(save)) return undefined;
    const value = this.#known.get(save);
    this.remember(save, value);
    return value;
  }

  /** The value that a save stored, or that a page left. */
  remember(save: string | undefined, value: unknown): void {
    if (save === undefined) return;
    this.#known.delete(save);
    this.#known.set(save, value);
    const [oldest] = this.#known.keys();
    if (this.#known.size > mostKnown && oldest !== undefined) this.#known.delete(oldest);
  }

  async read(store: ReadStore, key: string): Promise<StoredState> {
    const { trail, changes } = await readMarks(store, key);
    const [newest] = trail;
    const save = saveOfWhole(newest, changes);
    const whole = this.#recall(save) ?? (await store.get(browserKey(key))) ?? null;
    this.remember(save, whole);
    const value = this.#recall(newest) ?? withChanges(whole, newest, changes);
    this.remember(newest, value);
    return { value, trail };
  }

  /** Writes what changed, or the whole where that is little more; answers how long the patch is by now. */
  async write(store: ValueStore<"readwrite">, key: string, { value, trail }: StoredState): Promise<number> {
    const { trail: stored, changes } = await readMarks(store, key);
    const [save = ""] = trail;
    const wholeSave = saveOfWhole(stored[0], changes);
    const whole = this.#recall(wholeSave);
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
