import { NewerForm, refuseNewerForm, spokenForm } from "../../api/contract/spokenForm.ts";
import { isPlainObject } from "../../model/merge/deepEqual.ts";
import type { Workspace } from "../../model/records.ts";
import type { LeftWords } from "../../platform/leftWords.ts";
import { keepEqualParts } from "../workspace/keepEqualParts.ts";
import { type EarlierState, joinedName, type SaveTrail, type StoredState } from "./deviceStorage.ts";
import type { ValueStore } from "./keyValueDatabase.ts";
import { listLocalEntries, readLocalEntry, removeLocalEntry } from "./localEntries.ts";
import { mergeSaved } from "./mergeSaved.ts";

/*
 * Browsers may drop the last transaction of a page that ends, but not an entry that it put into local
 * storage. There is little room in it, so a page leaves only the parts that changed since the states
 * that the device may hold, and how these parts read there: others may have written to them as well.
 * What finds no room there becomes a record of the database.
 */

/** A part of the workspace as it is now, and in each of the earlier states; without a value where it is missing. */
interface Change {
  path: string[];
  now: { part?: unknown };
  before: { part?: unknown }[];
}

interface LastWords {
  form?: number;
  /** The saves that made the earlier states. */
  saves: (string | undefined)[];
  changes: Change[];
}

/** What a page left, with the name of its entry. */
export interface StoredWords extends LeftWords {
  entry: string;
}

/** Followed by the time, which puts the entries in order, and the save. */
const entryPrefix = (key: string) => `norvi-last-words:${key}:`;

export function packLastWords(
  key: string,
  save: string,
  workspace: Workspace,
  earlier: readonly EarlierState[],
): StoredWords {
  const words: LastWords = {
    form: spokenForm,
    saves: earlier.map((state) => state.trail[0]),
    changes: changesSince(
      earlier.map((state) => state.workspace),
      workspace,
    ),
  };
  return { entry: `${entryPrefix(key)}${Date.now()}:${save}`, save, text: JSON.stringify(words) };
}

/** The words that nobody has taken over yet, the oldest first. */
export async function listLastWords(
  store: ValueStore<"readonly"> | ValueStore<"readwrite">,
  key: string,
): Promise<StoredWords[]> {
  const prefix = entryPrefix(key);
  const records = IDBKeyRange.bound(prefix, `${prefix}\uffff`);
  const [names, texts] = await Promise.all([store.getAllKeys(records), store.getAll(records)]);
  const stored = names.map((entry, index) => [String(entry), String(texts[index])] as const);
  const local = listLocalEntries(prefix).map((entry) => [entry, readLocalEntry(entry) ?? "null"] as const);
  const all = [...local, ...stored].map(([entry, text]) => {
    return { entry, save: entry.slice(entry.lastIndexOf(":") + 1), text };
  });
  return all.sort((one, other) => (one.entry < other.entry ? -1 : 1));
}

/** For words that are part of what this transaction stores; run the answer once it is complete. */
export async function forgetLastWords(
  store: ValueStore<"readwrite">,
  words: readonly StoredWords[],
): Promise<() => void> {
  await Promise.all(words.map(({ entry }) => store.delete(entry)));
  return () => {
    for (const { entry } of words) removeLocalEntry(entry);
  };
}

/**
 * A stored state joined with what pages left. Words in which nothing can be read go into `unreadable`, and stand in
 * nobody's way. The same state when there is nothing to join.
 */
export function joinLastWords(
  stored: StoredState,
  words: readonly LeftWords[],
  unreadable: Set<string>,
): StoredState {
  let { value, trail } = stored;
  for (const left of words) {
    if (trail.includes(left.save) || unreadable.has(left.save)) continue;
    try {
      const joined = withLastWords(value as Workspace | null, trail, left);
      if (joined) [value, trail] = [joined, [joinedName(left.save, trail[0]), left.save, ...trail]];
    } catch (error) {
      if (error instanceof NewerForm) throw error;
      console.error("What another page left cannot be read", error);
      unreadable.add(left.save);
    }
  }
  return trail === stored.trail ? stored : { value, trail };
}

/** Joins what a page left with the stored workspace; null when that one is gone, or the words are. */
export function withLastWords(
  stored: Workspace | null,
  trail: SaveTrail,
  { text }: Pick<LeftWords, "text">,
): Workspace | null {
  const words = JSON.parse(text) as LastWords | null;
  if (!words) return null;
  const { form, saves, changes } = words;
  refuseNewerForm(form);
  const left = withParts(stored, changes, ({ now }) => now);
  if (!stored || !left) return left;
  const common = saves.findLastIndex((earlier) => earlier !== undefined && trail.includes(earlier));
  const base = withParts(stored, changes, ({ before }) => before[Math.max(common, 0)]);
  return mergeSaved(stored, base ?? { ...left, pages: {}, rootPageIds: [], trash: [] }, left);
}

type Plain = Record<string, unknown>;

/** The stored workspace with some parts as they were elsewhere. What is equal stays the very same object. */
function withParts(
  stored: Workspace | null,
  changes: Change[],
  read: (change: Change) => Change["now"] | undefined,
): Workspace | null {
  const result: Plain = { ...stored };
  for (const change of changes) {
    const [outer, inner] = change.path;
    const part = read(change)?.part;
    if (outer === undefined) return keepEqualParts(stored, part as Workspace | null);
    if (!stored) return null;
    if (inner === undefined) setPart(result, outer, part);
    else {
      const known = stored[outer as keyof Workspace];
      if (result[outer] === known) result[outer] = { ...(known as object) };
      setPart(result[outer] as Plain, inner, part);
    }
  }
  return keepEqualParts(stored, result as unknown as Workspace);
}

function setPart(place: Plain, key: string, part: unknown): void {
  if (part === undefined) delete place[key];
  else place[key] = part;
}

/** Compares by identity, down to the single page of a workspace. */
function changesSince(earlier: readonly unknown[], value: unknown, path: string[] = []): Change[] {
  if (earlier.length > 0 && earlier.every((state) => state === value)) return [];
  const all = [value, ...earlier];
  const isMap = earlier.length > 0 && all.every(isPlainObject);
  if (path.length === 2 || !isMap) {
    return [{ path, now: { part: value }, before: earlier.map((part) => ({ part })) }];
  }
  const keys = new Set(all.flatMap((state) => Object.keys(state as Plain)));
  const partsOf = (key: string) => earlier.map((state) => (state as Plain)[key]);
  return Array.from(keys).flatMap((key) => changesSince(partsOf(key), (value as Plain)[key], [...path, key]));
}
