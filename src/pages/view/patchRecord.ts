/** A copy of a record with some fields replaced; a field given as undefined is left out of it. */
export function patchRecord<Item extends object>(item: Item, patch: Partial<Item>): Item {
  const next = { ...item, ...patch };
  for (const key in patch) if (patch[key] === undefined) delete next[key];
  return next;
}
