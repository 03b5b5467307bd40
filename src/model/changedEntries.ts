/*
 * Records with thousands of entries, such as all pages of a workspace. Those that were made of one another know in
 * which entries they may differ, so that nobody compares them entry by entry.
 */

interface Origin {
  /** Stands for the record that all of them were made of. */
  root: object;
  /** Where this one may differ from that. */
  names: readonly string[];
}

const origins = new WeakMap<object, Origin>();
/** Beyond that comparing everything is no slower. */
const mostChanged = 1000;

function originOf(record: object): Origin {
  const known = origins.get(record);
  if (known && known.names.length <= mostChanged) return known;
  const origin = { root: {}, names: [] };
  origins.set(record, origin);
  return origin;
}

/** The same for all records that were made of one. */
export const rootOf = (record: object): object => originOf(record).root;

/** A copy with some entries put in, replaced or, where there is no value, taken out. */
export function withEntries<Value>(
  record: Record<string, Value>,
  entries: Iterable<readonly [name: string, value?: Value]>,
): Record<string, Value> {
  const { root, names } = originOf(record);
  const copy = copyEntries(record);
  const changed = new Set(names);
  for (const [name, value] of entries) {
    if (value === undefined) delete copy[name];
    else setEntry(copy, name, value);
    changed.add(name);
  }
  origins.set(copy, { root, names: [...changed] });
  return copy;
}

/** A copy to be changed in place. Key by key, since spreading thousands of entries takes twice as long. */
export function copyEntries<Value>(record: Record<string, Value>): Record<string, Value> {
  const copy: Record<string, Value> = {};
  for (const name in record) setEntry(copy, name, record[name] as Value);
  return copy;
}

/** Also under a name that would change the object itself. */
function setEntry<Value>(record: Record<string, Value>, name: string, value: Value): void {
  if (name !== "__proto__") record[name] = value;
  else Object.defineProperty(record, name, { value, enumerable: true, configurable: true, writable: true });
}

/** The entries in which two records may differ; undefined when only comparing all of them can tell. */
export function mayDiffer(before: object, after: object): readonly string[] | undefined {
  if (before === after) return [];
  const [one, other] = [origins.get(before), origins.get(after)];
  return one && one.root === other?.root ? [...new Set([...one.names, ...other.names])] : undefined;
}
