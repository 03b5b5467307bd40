import { titleText } from "../../model/databaseIndex.ts";
import type { Column, DatabaseBlock } from "../../model/records.ts";
import { looseList } from "./looseCells.ts";
import { nameKey } from "./toolRecords.ts";

/** Finds the rows of a database that somebody names by their titles or ids; among several, `find` takes the first. */
export class RowNames {
  readonly #ids = new Set<string>();
  readonly #byTitle = new Map<string, string[]>();

  constructor(database: DatabaseBlock) {
    for (const row of database.rows) {
      this.#ids.add(row.id);
      const title = nameKey(titleText(database, row));
      const known = this.#byTitle.get(title);
      if (known) known.push(row.id);
      else this.#byTitle.set(title, [row.id]);
    }
  }

  findAll(name: string): readonly string[] {
    return this.#ids.has(name) ? [name] : (this.#byTitle.get(nameKey(name)) ?? []);
  }

  find(name: string): string | undefined {
    return this.findAll(name)[0];
  }
}

interface NamedLinks {
  ids: string[];
  /** Names that no row has. */
  unmatched: string[];
  /** Names of further rows where the relation takes one only. */
  surplus: string[];
}

/** The rows that a value for a relation names; undefined when it is neither a text nor a list of texts. */
export function readLinks(
  { relationLimit }: Pick<Column, "relationLimit">,
  value: unknown,
  related: RowNames | null,
): NamedLinks | undefined {
  // Titles may hold commas.
  const isOne = typeof value === "string" && related?.find(value) !== undefined;
  const names = isOne ? [value] : looseList(value);
  if (!names) return undefined;
  const links: NamedLinks = { ids: [], unmatched: [], surplus: [] };
  const found = new Set<string>();
  for (const name of names) {
    const id = related?.find(name);
    if (!id) links.unmatched.push(name);
    else if (relationLimit === "one" && found.size > 0 && !found.has(id)) links.surplus.push(name);
    else found.add(id);
  }
  return { ...links, ids: [...found] };
}
