import { isPlainObject } from "../model/merge/deepEqual.ts";

/**
 * The next value with every part that equals the known one replaced by the known object itself, so
 * that comparing by identity finds only real changes. `next` must be a fresh copy: it is changed.
 */
export function keepEqualParts<Value>(known: unknown, next: Value): Value {
  return share(known, next) as Value;
}

function share(known: unknown, next: unknown): unknown {
  if (known === next) return known;
  if (Array.isArray(known) && Array.isArray(next)) {
    // Items keep their identity when the list only moved: records are found by their id.
    const byId = new Map(known.map((item, index) => [idOf(item) ?? index, item]));
    for (const [index, item] of next.entries()) next[index] = share(byId.get(idOf(item) ?? index), item);
    const isEqual = known.length === next.length && next.every((item, index) => item === known[index]);
    return isEqual ? known : next;
  }
  if (!isPlainObject(known) || !isPlainObject(next)) return next;
  for (const key of Object.keys(next)) next[key] = share(known[key], next[key]);
  const keys = new Set([...Object.keys(known), ...Object.keys(next)]);
  return [...keys].every((key) => next[key] === known[key]) ? known : next;
}

function idOf(item: unknown): string | undefined {
  return isPlainObject(item) && typeof item.id === "string" ? item.id : undefined;
}
