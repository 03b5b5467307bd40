import { deepEqual } from "./deepEqual.ts";

/** Decides between an item's two versions when both sides changed it. */
export type Conflict<Item> = (base: Item | undefined, local: Item, remote: Item) => Item;

export const keepLocal = <Item>(_base: Item | undefined, local: Item): Item => local;

/** Whether the items that two lists share stand in a different order. */
export function orderChanged<Key>(a: readonly Key[], b: readonly Key[]): boolean {
  const inA = new Set(a);
  const inB = new Set(b);
  const sharedInB = b.filter((key) => inA.has(key));
  return a.filter((key) => inB.has(key)).some((key, index) => key !== sharedInB[index]);
}

/** The keys in the order of one side, with the other side's own keys behind their neighbours there. */
function mergedOrder<Key>(primary: Key[], secondary: Key[], kept: ReadonlyMap<Key, unknown>): Key[] {
  const placed = new Set(primary.filter((key) => kept.has(key)));
  const following = new Map<Key | undefined, Key[]>();
  let anchor: Key | undefined;
  for (const key of secondary) {
    if (!kept.has(key)) continue;
    if (placed.has(key)) anchor = key;
    else following.set(anchor, [...(following.get(anchor) ?? []), key]);
  }
  return [undefined, ...placed].flatMap((key) => [
    ...(key === undefined ? [] : [key]),
    ...(following.get(key) ?? []),
  ]);
}

export const isSameList = <Item>(a: readonly Item[], b: readonly Item[]) =>
  a.length === b.length && a.every((item, index) => item === b[index]);

/** Whether two lists hold the same items in the same order, each once, however these may have changed. */
function hasSameKeys<Item, Key>(a: Item[], b: Item[], keyOf: (item: Item) => Key): boolean {
  const isSame = (item: Item, at: number) => item === b[at] || keyOf(item) === keyOf(b[at] as Item);
  return a.length === b.length && a.every(isSame) && new Set(a.map(keyOf)).size === a.length;
}

function mergeItem<Item>(
  base: Item | undefined,
  local: Item,
  remote: Item,
  onConflict: Conflict<Item>,
): Item {
  if (local === remote || deepEqual(remote, base)) return local;
  return deepEqual(local, base) ? remote : onConflict(base, local, remote);
}

/**
 * Merges two versions of a keyed list. A deletion wins only over an item that the other side left
 * alone; the order comes from the side that reordered.
 */
export function mergeKeyedLists<Item, Key>(
  base: Item[],
  local: Item[],
  remote: Item[],
  keyOf: (item: Item) => Key,
  onConflict: Conflict<Item>,
  isLeftAlone: (item: Item, before: Item) => boolean = deepEqual,
): Item[] {
  if (local === remote) return local;
  if (local === base || deepEqual(local, base)) return remote;
  if (remote === base || deepEqual(remote, base)) return local;

  // Most edits leave every item in its place.
  if (hasSameKeys(base, local, keyOf) && hasSameKeys(base, remote, keyOf)) {
    const merged = local.map((here, at) => mergeItem(base[at] as Item, here, remote[at] as Item, onConflict));
    if (isSameList(merged, local)) return local;
    return isSameList(merged, remote) ? remote : merged;
  }

  const index = (items: Item[]) => new Map(items.map((item) => [keyOf(item), item]));
  const [baseItems, localItems, remoteItems] = [index(base), index(local), index(remote)];

  const merged = new Map<Key, Item>();
  for (const key of new Set([...localItems.keys(), ...remoteItems.keys()])) {
    const before = baseItems.get(key);
    const here = localItems.get(key);
    const there = remoteItems.get(key);
    if (here !== undefined && there !== undefined) {
      const isSame = before === undefined && deepEqual(here, there);
      merged.set(key, isSame ? here : mergeItem(before, here, there, onConflict));
      continue;
    }
    const only = here ?? there;
    if (only !== undefined && (before === undefined || !isLeftAlone(only, before))) merged.set(key, only);
  }

  const localKeys = [...localItems.keys()];
  const remoteKeys = [...remoteItems.keys()];
  const order = orderChanged([...baseItems.keys()], localKeys)
    ? mergedOrder(localKeys, remoteKeys, merged)
    : mergedOrder(remoteKeys, localKeys, merged);
  const result = order.map((key) => merged.get(key) as Item);
  if (isSameList(result, local)) return local;
  return isSameList(result, remote) ? remote : result;
}

/** Finds the records of a list by their ids: fastest in the order in which they stand there. */
export function finderIn<Item extends { id: string }>(
  items: readonly Item[],
): (id: string) => Item | undefined {
  let next = 0;
  let places: Map<string, number> | undefined;
  return (id) => {
    if (items[next]?.id !== id) {
      places ??= new Map(items.map((item, place) => [item.id, place]));
      const place = places.get(id);
      if (place === undefined) return undefined;
      next = place;
    }
    return items[next++];
  };
}

/** A merger of lists of records with ids; an absent list reads as empty. */
export function listMergerBy<Item extends { id: string }>(
  onConflict: Conflict<Item>,
  isLeftAlone?: (item: Item, before: Item) => boolean,
) {
  return (base: Item[] | undefined, local: Item[] | undefined, remote: Item[] | undefined): Item[] =>
    mergeKeyedLists(base ?? [], local ?? [], remote ?? [], (item) => item.id, onConflict, isLeftAlone);
}

/** Merges two orders of ids, such as that of the top-level pages. */
export function mergeIdList(base: string[], local: string[], remote: string[]): string[] {
  if (deepEqual(local, remote)) return local;
  const result = mergeKeyedLists(base, local, remote, (id) => id, keepLocal);
  if (deepEqual(result, local)) return local;
  return deepEqual(result, remote) ? remote : result;
}
