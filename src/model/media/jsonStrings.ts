import { isPlainObject } from "../merge/deepEqual.ts";

/** A JSON value with every text in it changed; parts without a change stay the very objects. */
export function mapJsonStrings<Value>(value: Value, change: (text: string) => string): Value {
  return walk(value, change) as Value;
}

function walk(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === "string") return change(value);
  return mapItems(value, (item) => walk(item, change));
}

/** An array or object with its items changed, copied only when one of them differs. */
export function mapItems(value: unknown, change: (item: unknown) => unknown): unknown {
  if (Array.isArray(value)) {
    let copy: unknown[] | undefined;
    for (const [index, item] of value.entries()) {
      const next = change(item);
      if (next === item) continue;
      copy ??= [...value];
      copy[index] = next;
    }
    return copy ?? value;
  }
  if (!isPlainObject(value)) return value;
  let copy: Record<string, unknown> | undefined;
  for (const key of Object.keys(value)) {
    const next = change(value[key]);
    if (next === value[key]) continue;
    copy ??= { ...value };
    copy[key] = next;
  }
  return copy ?? value;
}
