import { mayDiffer, withEntries } from "../changedEntries.ts";
import { isPlainObject, ownValue } from "./deepEqual.ts";

/*
 * What changed in a large page, so that a cell need not take thousands of rows with it when it travels.
 * Whatever a patch does not name stays as it is, down to the very object.
 */

/** How one JSON value becomes another. */
export type Patch =
  /** It is replaced. */
  | { to: unknown }
  /** Some fields of an object; null takes one away. */
  | { fields: Record<string, Patch | null> }
  /** A list of as many items as `of` is put together anew. */
  | { of: number; items: PatchedItems[] };

/** So many items of the old list from a place on, one of them changed, or a new one. */
export type PatchedItems = [from: number, count: number] | [at: number, Patch] | [item: unknown];

/** The patch was made for another value, or by no honest program. */
export class PatchMisfit extends Error {
  override name = "PatchMisfit";
}

/** What makes one value out of another; null when they are equal. Parts that are the same object cost nothing. */
export function makePatch(before: unknown, after: unknown): Patch | null {
  if (before === after) return null;
  if (Array.isArray(before) && Array.isArray(after)) return patchList(before, after);
  if (isPlainObject(before) && isPlainObject(after)) return patchObject(before, after);
  return { to: after };
}

type Plain = Record<string, unknown>;

function patchObject(before: Plain, after: Plain): Patch | null {
  const changed: [string, Patch | null][] = [];
  const compare = (name: string) => {
    const [old, next] = [ownValue(before, name), ownValue(after, name)];
    if (next === undefined && old !== undefined) changed.push([name, null]);
    const patch = next === undefined ? null : makePatch(old, next);
    if (patch) changed.push([name, patch]);
  };
  // Of thousands of pages hardly any changed. Key by key: lists of them would take longer than all else.
  const known = mayDiffer(before, after);
  if (known) known.forEach(compare);
  else {
    for (const name in after) if (after[name] !== before[name]) compare(name);
    for (const name in before) if (!Object.hasOwn(after, name)) compare(name);
  }
  return changed.length > 0 ? { fields: Object.fromEntries(changed) } : null;
}

/** Entries of the trash go by their page. */
function idOf(item: unknown): unknown {
  if (!isPlainObject(item)) return undefined;
  return item.id ?? (isPlainObject(item.page) ? item.page.id : undefined);
}

function patchList(before: unknown[], after: unknown[]): Patch | null {
  const items: PatchedItems[] = [];
  let places: Map<unknown, number> | undefined;
  const used = new Set<number>();
  /** Where the old list most likely goes on. */
  let next = 0;
  const findPlace = (item: unknown): number | undefined => {
    const id = idOf(item);
    if (next < before.length && (item === before[next] || id === idOf(before[next]))) return next;
    if (id === undefined) return undefined;
    places ??= new Map(before.map((old, place) => [idOf(old), place]));
    return places.get(id);
  };
  for (const item of after) {
    const place = findPlace(item);
    if (place === undefined || used.has(place)) {
      items.push([item]);
      continue;
    }
    used.add(place);
    next = place + 1;
    const patch = makePatch(before[place], item);
    const last = items.at(-1);
    if (patch) items.push("to" in patch ? [item] : [place, patch]);
    else if (last && isRun(last) && last[0] + last[1] === place) last[1]++;
    else items.push([place, 1]);
  }
  const [first] = items;
  const isSame = before.length === after.length && (!first || (isRun(first) && first[1] === before.length));
  return isSame ? null : { of: before.length, items };
}

const isRun = (items: PatchedItems): items is [number, number] =>
  items.length === 2 && typeof items[1] === "number";

/** The value with what changed. Throws a `PatchMisfit` when the patch was not made for it. */
export function applyPatch(before: unknown, patch: Patch): unknown {
  if (!isPlainObject(patch)) throw new PatchMisfit();
  if ("to" in patch) return patch.to;
  if ("fields" in patch) {
    if (!isPlainObject(before) || !isPlainObject(patch.fields)) throw new PatchMisfit();
    const fields = Object.entries(patch.fields).map(([name, change]) => {
      return [name, change ? applyPatch(ownValue(before, name), change) : undefined] as const;
    });
    return withEntries(before, fields);
  }
  if (!Array.isArray(before) || before.length !== patch.of) throw new PatchMisfit();
  return readItems(patch).flatMap((items) => {
    if ("item" in items) return [items.item];
    const old = before.slice(items.from, items.from + items.count);
    return items.patch ? [applyPatch(old[0], items.patch)] : old;
  });
}

export type ReadItems = { item: unknown } | { from: number; count: number; patch?: Patch };

/**
 * The items of a patched list, checked: each of the old ones stands there once at most, so that no patch
 * makes much out of little.
 */
export function readItems({ of, items }: Extract<Patch, { of: number }>): ReadItems[] {
  if (!Array.isArray(items)) throw new PatchMisfit();
  const read = items.map((entry): ReadItems => {
    if (!Array.isArray(entry) || entry.length < 1 || entry.length > 2) throw new PatchMisfit();
    if (entry.length === 1) return { item: entry[0] };
    const [from, what] = entry;
    if (typeof what === "number") return { from, count: what };
    if (!isPlainObject(what)) throw new PatchMisfit();
    return { from, count: 1, patch: what };
  });
  const runs = read.flatMap((run) => ("item" in run ? [] : run)).sort((a, b) => a.from - b.from);
  let free = 0;
  for (const { from, count } of runs) {
    const isSound = Number.isInteger(from) && Number.isInteger(count) && from >= free && count > 0;
    if (!isSound || from + count > of) throw new PatchMisfit();
    free = from + count;
  }
  return read;
}

/** About how long the JSON text of a value would be, without making it; counting ends beyond `most`. */
export function textLength(value: unknown, most = Number.POSITIVE_INFINITY): number {
  const waiting = [value];
  let length = 0;
  while (waiting.length > 0 && length <= most) {
    const next = waiting.pop();
    if (typeof next === "string") length += next.length + 2;
    else if (typeof next !== "object" || next === null) length += 2;
    else if (Array.isArray(next)) for (const item of next) waiting.push(item);
    else {
      for (const name in next) {
        length += name.length + 4;
        if (length > most) break;
        waiting.push((next as Plain)[name]);
      }
    }
  }
  return length;
}

export const isLongerThan = (value: unknown, length: number): boolean => textLength(value, length) > length;
