import { rowTitle } from "../../model/databaseIndex.ts";
import { deepEqual, isPlainObject, ownValue } from "../../model/merge/deepEqual.ts";
import type { Block, DatabaseBlock, Row } from "../../model/records.ts";
import { blockName, ownText } from "./edit/findBlockByLine.ts";

const sides = ["before", "after", "theirs", "merged"] as const;

/** A value before a change, as the change left it, as somebody else left it meanwhile, and once both had met. */
type Met<Value = unknown> = Record<(typeof sides)[number], Value>;

interface LostChanges {
  /** What holds somebody else's value in place of that of the change. */
  unmade: ReadonlySet<string>;
  /** Texts that now hold the words of both. */
  joined: ReadonlySet<string>;
  /** What the change wrote in, and somebody else deleted. */
  deleted: ReadonlySet<string>;
}

type Fields = Record<string, unknown>;
type Item = Fields & { id: string };

const isItem = (value: unknown): value is Item => isPlainObject(value) && typeof value.id === "string";
const isItemList = (value: unknown): value is Item[] => Array.isArray(value) && value.every(isItem);

const hasAll = <Value>(met: Met, isKind: (value: unknown) => value is Value): met is Met<Value> =>
  sides.every((side) => isKind(met[side]));

const eachSide = <From, To>(met: Met<From>, pick: (value: From) => To): Met<To> => ({
  before: pick(met.before),
  after: pick(met.after),
  theirs: pick(met.theirs),
  merged: pick(met.merged),
});

/** They follow from what else a record holds. */
const signs: ReadonlySet<string> = new Set(["updatedAt", "updatedBy", "number", "nextRowNumber"]);

/** What people call a block, a row, a property or a view; nothing for what only holds others. */
function nameOf(item: Item, database: DatabaseBlock | undefined): string | undefined {
  if (database && "cells" in item) return rowTitle(database, item as Item & Row);
  if (typeof item.name === "string") return item.name;
  if (typeof item.type !== "string") return undefined;
  const block = item as unknown as Block;
  return ownText(block) || blockName(block) || block.type;
}

/** Names what a change to a page did not bring about, since somebody had changed or deleted the same meanwhile. */
export function lostChanges(
  page: Met,
  title: string,
  /** Whether a block or row is anywhere: what was moved is not deleted. */
  isThere: (id: string) => boolean,
): LostChanges {
  const [unmade, joined, deleted] = [new Set<string>(), new Set<string>(), new Set<string>()];

  const compareItems = (lists: Met<Item[]>, name: string, database: DatabaseBlock | undefined) => {
    const byId = eachSide(lists, (items) => new Map(items.map((item) => [item.id, item])));
    for (const before of lists.before) {
      const met = eachSide(byId, (items) => items.get(before.id));
      if (!met.after || met.after === before) continue;
      const itemName = nameOf(before, database) ?? name;
      if (met.theirs) compare(met, itemName, database);
      else if (!isThere(before.id) && !deepEqual(before, met.after)) deleted.add(itemName);
    }
  };

  const compareFields = (met: Met<Fields>, name: (key: string) => string, database?: DatabaseBlock) => {
    for (const key of new Set([...Object.keys(met.before), ...Object.keys(met.after)]))
      if (!signs.has(key))
        compare(
          eachSide(met, (fields) => ownValue(fields, key)),
          name(key),
          database,
          key,
        );
  };

  const compareValues = ({ before, after, theirs, merged }: Met, name: string) => {
    if ([before, theirs].some((value) => deepEqual(after, value)) || deepEqual(theirs, before)) return;
    if (deepEqual(merged, theirs)) unmade.add(name);
    else if (typeof merged === "string" && merged !== after) joined.add(name);
  };

  const compare = (met: Met, name: string, database?: DatabaseBlock, key?: string) => {
    if (met.before === met.after || met.before === met.theirs) return;
    if (hasAll(met, isItemList)) compareItems(met, name, database);
    else if (hasAll(met, isPlainObject)) {
      const within = met.before.type === "database" ? (met.before as Fields & DatabaseBlock) : database;
      const columnName = (id: string) => within?.columns.find((column) => column.id === id)?.name ?? id;
      const fieldName = (id: string) => (key === "cells" ? `${name}: ${columnName(id)}` : name);
      compareFields(met, fieldName, within);
    } else compareValues(met, name);
  };

  compare(page, title);
  return { unmade, joined, deleted };
}
