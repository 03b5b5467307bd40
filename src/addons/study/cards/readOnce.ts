/**
 * Reads each record once. Records never change in place, so that after a letter only the block that it stands in is
 * read again, and the lists around it.
 */
export function readOnce<Thing extends object, Found>(
  read: (thing: Thing) => Found,
): (thing: Thing) => Found {
  const known = new WeakMap<Thing, Found>();
  return (thing) => {
    if (known.has(thing)) return known.get(thing) as Found;
    const found = read(thing);
    known.set(thing, found);
    return found;
  };
}
