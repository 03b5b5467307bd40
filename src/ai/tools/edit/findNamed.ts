import { sameName } from "../toolRecords.ts";

interface Item {
  id: string;
}

/** What has a name, or the id that came in place of one. */
export function findNamed<Named extends Item>(
  items: readonly Named[],
  name: string,
  nameOf: (item: Named) => string,
): Named[] {
  const found = items.filter((item) => sameName(nameOf(item), name));
  return found.length > 0 ? found : items.filter(({ id }) => id === name);
}

/** A sentence for refusals that says how several things with one name are named; none for a single one. */
export const tellApart = <Named extends Item>(
  items: readonly Named[],
  describe: (item: Named) => string,
): string =>
  items.length > 1
    ? ` Give the id of the one you mean as its name: ${items.map((item) => `${item.id} (${describe(item)})`).join(", ")}.`
    : "";
