import { isPlainObject } from "../../model/merge/deepEqual.ts";
import { readLocalEntry, removeLocalEntry } from "./localEntries.ts";

/*
 * Browsers may drop the last transaction of a page that ends, but not an entry that it put into local
 * storage. There is little room in it, so a page leaves only the parts that changed since the states
 * that the device may hold.
 */

/** What stands at a place of the value now; nothing when it is gone. */
interface Change {
  path: string[];
  part?: unknown;
}

/** Followed by the time, which puts the entries in order, and the save. */
const entryPrefix = (key: string) => `norvi-last-words:${key}:`;

/** False when there is no room for them. */
export function keepLastWords(
  key: string,
  save: string,
  value: unknown,
  earlier: readonly unknown[],
): boolean {
  try {
    const text = JSON.stringify(changesSince(earlier, value));
    localStorage.setItem(`${entryPrefix(key)}${Date.now()}:${save}`, text);
    return true;
  } catch {
    return false;
  }
}

/** The saves whose words nobody has taken over yet, the oldest first. */
export function listLastWords(key: string): string[] {
  return entriesOf(key).map((entry) => entry.slice(entry.lastIndexOf(":") + 1));
}

export function forgetLastWords(key: string, save: string): void {
  removeLocalEntry(entryOf(key, save));
}

/** Joins what a page left with the stored value, which is changed itself; null when that value is gone. */
export function withLastWords(value: unknown, key: string, save: string): unknown {
  const changes = JSON.parse(readLocalEntry(entryOf(key, save)) ?? "[]") as Change[];
  for (const { path, part } of changes) {
    const [last, parent] = path.toReversed();
    if (last === undefined) return part;
    if (!isPlainObject(value)) return null;
    const place = parent === undefined ? value : (value[parent] as typeof value);
    if (part === undefined) delete place[last];
    else place[last] = part;
  }
  return value;
}

function entriesOf(key: string): string[] {
  try {
    return Object.keys(localStorage)
      .filter((entry) => entry.startsWith(entryPrefix(key)))
      .sort();
  } catch {
    return [];
  }
}

const entryOf = (key: string, save: string) => entriesOf(key).find((entry) => entry.endsWith(save)) ?? "";

/** Compares by identity, down to the single page of a workspace. */
function changesSince(earlier: readonly unknown[], value: unknown, path: string[] = []): Change[] {
  if (earlier.length > 0 && earlier.every((state) => state === value)) return [];
  const states = earlier.filter(isPlainObject);
  if (path.length === 2 || !isPlainObject(value) || states.length === 0 || states.length < earlier.length) {
    return [{ path, part: value }];
  }
  const keys = new Set([value, ...states].flatMap(Object.keys));
  return Array.from(keys).flatMap((key) => {
    const before = states.map((state) => state[key]);
    return key in value ? changesSince(before, value[key], [...path, key]) : [{ path: [...path, key] }];
  });
}
