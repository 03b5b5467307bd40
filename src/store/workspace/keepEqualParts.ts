import { isPlainObject } from "../../model/merge/deepEqual.ts";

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
    shareItems(known, next);
    const isEqual = known.length === next.length && next.every((item, index) => item === known[index]);
    return isEqual ? known : next;
  }
  if (!isPlainObject(known) || !isPlainObject(next)) return next;
  for (const key of Object.keys(next)) next[key] = share(known[key], next[key]);
  const keys = new Set([...Object.keys(known), ...Object.keys(next)]);
  return [...keys].every((key) => next[key] === known[key]) ? known : next;
}

/** Records are found by their id wherever they moved, other items by their place. */
function shareItems(known: unknown[], next: unknown[]): void {
  let byId: Map<string | undefined, unknown> | undefined;
  for (const [index, item] of next.entries()) {
    const id = idOf(item);
    let match = known[index];
    if (id !== idOf(match)) {
      byId ??= new Map(known.map((other) => [idOf(other), other]));
      match = byId.get(id);
    }
    next[index] = share(match, item);
  }
}

function idOf(item: unknown): string | undefined {
  return isPlainObject(item) && typeof item.id === "string" ? item.id : undefined;
}
