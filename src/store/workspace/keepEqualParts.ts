import { withEntries } from "../../model/changedEntries.ts";
import { deepEqual, isPlainObject, ownValue } from "../../model/merge/deepEqual.ts";

/**
 * The next value with every part that equals the known one replaced by the known object itself, so
 * that comparing by identity finds only real changes.
 */
export function keepEqualParts<Value>(known: unknown, next: Value): Value {
  return share(known, next) as Value;
}

function share(known: unknown, next: unknown): unknown {
  if (known === next) return known;
  if (Array.isArray(known) && Array.isArray(next)) {
    const items = shareItems(known, next);
    const isEqual = known.length === items.length && items.every((item, index) => item === known[index]);
    return isEqual ? known : items;
  }
  return isPlainObject(known) && isPlainObject(next) ? shareFields(known, next) : next;
}

function shareFields(known: Record<string, unknown>, next: Record<string, unknown>): unknown {
  const shared: [name: string, part: unknown][] = [];
  let isEqual = true;
  let fields = 0;
  for (const name in next) {
    fields++;
    if (next[name] === known[name]) continue;
    const old = ownValue(known, name);
    const part = share(old, next[name]);
    if (part !== old) isEqual = false;
    if (part !== next[name]) shared.push([name, part]);
  }
  // Reading thousands of pages by name takes time.
  for (const _name in known) fields--;
  if (isEqual && (fields === 0 || deepEqual(known, next))) return known;
  return shared.length > 0 ? withEntries(next, shared) : next;
}

/** Records are found by their id wherever they moved, other items by their place. */
function shareItems(known: unknown[], next: unknown[]): unknown[] {
  let byId: Map<string | undefined, unknown> | undefined;
  return next.map((item, index) => {
    const id = idOf(item);
    let match = known[index];
    if (id !== idOf(match)) {
      byId ??= new Map(known.map((other) => [idOf(other), other]));
      match = byId.get(id);
    }
    return share(match, item);
  });
}

function idOf(item: unknown): string | undefined {
  return isPlainObject(item) && typeof item.id === "string" ? item.id : undefined;
}
