type Plain = Record<string, unknown>;

export function isPlainObject(value: unknown): value is Plain {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** People name some of the fields, and a few names have a meaning of their own in every object. */
export const ownValue = (record: Plain, key: string): unknown =>
  Object.hasOwn(record, key) ? record[key] : undefined;

const definedKeys = (record: Plain) => Object.keys(record).filter((key) => record[key] !== undefined);

/** Structural equality of JSON values; a key that holds no value counts as absent. */
export function deepEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    return a.every((item, index) => deepEqual(item, b[index]));
  }
  if (!isPlainObject(a) || !isPlainObject(b)) return false;
  const keys = definedKeys(a);
  return keys.length === definedKeys(b).length && keys.every((key) => deepEqual(a[key], b[key]));
}
