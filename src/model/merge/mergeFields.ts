import { deepEqual, isPlainObject, ownValue } from "./deepEqual.ts";
import { mergeKeyedLists } from "./mergeLists.ts";

type FieldRule = (base: unknown, local: unknown, remote: unknown) => unknown;

/** Rules for fields that both sides changed; those without one keep the local value. */
export type FieldRules<Item> = {
  [Key in keyof Item]?: (base: Item[Key] | undefined, local: Item[Key], remote: Item[Key]) => Item[Key];
};

const holdsSame = (result: Record<string, unknown>, side: Record<string, unknown>) => {
  const keys = Object.keys(side).filter((key) => side[key] !== undefined);
  return keys.length === Object.keys(result).length && keys.every((key) => result[key] === side[key]);
};

/** Merges two versions of a record field by field. */
export function mergeFields<Item extends object>(
  base: Item | undefined,
  local: Item,
  remote: Item,
  rules: FieldRules<Item> = {},
  fallback?: FieldRule,
): Item {
  if (local === remote) return local;
  const [before, here, there] = [base ?? {}, local, remote] as Record<string, unknown>[];
  if (!before || !here || !there) return local;
  const fields: [string, unknown][] = [];
  for (const key of new Set([here, there, before].flatMap((side) => Object.keys(side)))) {
    const [old, own, other] = [before, here, there].map((side) => ownValue(side, key));
    // A text that is written first by both, such as a caption, was empty before and not unknown.
    const isFirstText = base && old === undefined && typeof own === "string" && typeof other === "string";
    const value = mergeValue(
      isFirstText ? "" : old,
      own,
      other,
      (ownValue(rules as Record<string, unknown>, key) as FieldRule | undefined) ?? fallback,
    );
    if (value !== undefined) fields.push([key, value]);
  }
  const result = Object.fromEntries(fields);
  if (holdsSame(result, here)) return local;
  return holdsSame(result, there) ? remote : (result as Item);
}

function mergeValue(base: unknown, local: unknown, remote: unknown, rule: FieldRule | undefined): unknown {
  if (deepEqual(local, base)) return deepEqual(remote, local) ? local : remote;
  if (deepEqual(remote, base) || deepEqual(local, remote) || !rule) return local;
  return rule(base, local, remote);
}

/** Merges records whose values are whole: a key that both sides changed keeps the local value. */
export function mergeFlatFields<Item extends object>(
  base: Item | undefined,
  local: Item | undefined,
  remote: Item | undefined,
): Item | undefined {
  if (!local || !remote) return local;
  return mergeFields(base, local, remote);
}

type Element = { id: string; version?: unknown; versionNonce?: unknown };

const isElementList = (value: unknown): value is Element[] =>
  Array.isArray(value) && value.every((item) => isPlainObject(item) && typeof item.id === "string");

/** Elements of drawings count their changes. */
function isVersionedElement(value: unknown): value is Element & { version: number } {
  return isPlainObject(value) && typeof value.id === "string" && typeof value.version === "number";
}

function mergeElement(base: Element | undefined, local: Element, remote: Element): Element {
  if (!isVersionedElement(local) || !isVersionedElement(remote)) {
    return mergeAddonData(base, local, remote) as Element;
  }
  if (local.version !== remote.version) return local.version > remote.version ? local : remote;
  const nonce = (element: Element) => (typeof element.versionNonce === "number" ? element.versionNonce : 0);
  return nonce(remote) < nonce(local) ? remote : local;
}

/** Merges data that an add-on owns, as far as its shape tells how. */
export function mergeAddonData(base: unknown, local: unknown, remote: unknown): unknown {
  if (deepEqual(local, remote) || deepEqual(remote, base)) return local;
  if (deepEqual(local, base)) return remote;
  if (isElementList(local) && isElementList(remote)) {
    return mergeKeyedLists(isElementList(base) ? base : [], local, remote, (item) => item.id, mergeElement);
  }
  if (isPlainObject(local) && isPlainObject(remote)) {
    return mergeFields(isPlainObject(base) ? base : undefined, local, remote, {}, mergeAddonData);
  }
  return local;
}
