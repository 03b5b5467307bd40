import { databasesIn, idList } from "../databaseIndex.ts";
import { newId } from "../ids.ts";
import { kindOf } from "../kinds/blockKinds.ts";
import { mapShared } from "../mapShared.ts";
import type { Block, ButtonAction, Column, DatabaseBlock, Row } from "../records.ts";
import { mapInnerLists } from "./blockWalk.ts";

const copyAll = (blocks: readonly Block[]) => blocks.map(copyOf);

function copyOf(block: Block): Block {
  const copy: Block = { ...structuredClone(block), id: newId(block.type) };
  // Nested blocks are shown by nesting kinds only; others carry them along, and no id may stand twice.
  if (block.children) copy.children = copyAll(block.children);
  return kindOf(copy).renew(copy, copyAll);
}

/** The new ids of databases, their rows and what holds them, by the old ones. */
type NewIds = ReadonlyMap<string, string>;

/** The page or row whose blocks are copied, and the one that gets the copies. */
export interface CopiedHolder {
  from: string;
  to: string;
}

function newIdsIn(
  blocks: readonly Block[],
  copies: readonly Block[],
  holder: CopiedHolder | undefined,
): NewIds {
  const made = databasesIn(copies);
  const pairs = databasesIn(blocks).flatMap((old, at) => {
    const copy = made[at];
    return [[old, copy] as const, ...old.rows.map((row, index) => [row, copy?.rows[index]] as const)];
  });
  const ids = new Map(pairs.map(([old, copy]) => [old.id, copy?.id ?? old.id]));
  return holder ? ids.set(holder.from, holder.to) : ids;
}

/** What an add-on keeps, with each text that is the id of something copied turned into that of its copy. */
function followData(data: unknown, ids: NewIds): unknown {
  if (typeof data === "string") return ids.get(data) ?? data;
  if (Array.isArray(data)) return mapShared(data, (entry) => followData(entry, ids));
  if (typeof data !== "object" || data === null) return data;
  const entries: [string, unknown][] = Object.entries(data);
  const followed = mapShared(entries, (entry): [string, unknown] => {
    const next = followData(entry[1], ids);
    return next === entry[1] ? entry : [entry[0], next];
  });
  return followed === entries ? data : Object.fromEntries(followed);
}

/** Lets the steps of a button that add or change rows of copied databases do so in the copies. */
const followActions = <Button extends { actions?: ButtonAction[] }>(button: Button, ids: NewIds): Button => {
  const actions =
    button.actions &&
    mapShared(button.actions, (action) => {
      const copy = "databaseId" in action && ids.get(action.databaseId);
      return copy ? { ...action, databaseId: copy } : action;
    });
  return actions === button.actions ? button : { ...button, actions };
};

/** Lets links between copied databases, linked views of them, buttons and add-ons lead to the copies. */
const followCopies = (blocks: Block[], ids: NewIds): Block[] =>
  mapShared(blocks, (block) => {
    const inner = mapInnerLists(block, (list) => followCopies(list, ids));
    if (inner.type === "database") return relateToCopies(pressInCopies(inner, ids), ids);
    if (inner.type === "button") return followActions(inner, ids);
    if (inner.type === "addon") {
      const data = followData(inner.data, ids);
      return data === inner.data ? inner : { ...inner, data };
    }
    const shown = inner.type === "view" && ids.get(inner.databaseId);
    return shown ? { ...inner, databaseId: shown } : inner;
  });

function pressInCopies(database: DatabaseBlock, ids: NewIds): DatabaseBlock {
  const columns = mapShared(database.columns, (column) => {
    const button = column.button && followActions(column.button, ids);
    return button === column.button ? column : { ...column, button };
  });
  return columns === database.columns ? database : { ...database, columns };
}

function relateToCopies(database: DatabaseBlock, ids: NewIds): DatabaseBlock {
  const isCopied = ({ type, relationDatabaseId }: Column) =>
    type === "relation" && ids.has(relationDatabaseId ?? "");
  const relations = database.columns.filter(isCopied);
  if (relations.length === 0) return database;
  const relate = (row: Row): Row => {
    const links = relations
      .filter(({ id }) => row.cells[id] !== undefined)
      .map(({ id }) => [id, idList(row.cells[id]).map((linked) => ids.get(linked) ?? linked)]);
    return { ...row, cells: { ...row.cells, ...Object.fromEntries(links) } };
  };
  return {
    ...database,
    columns: mapShared(database.columns, (column) =>
      isCopied(column) ? { ...column, relationDatabaseId: ids.get(column.relationDatabaseId ?? "") } : column,
    ),
    rows: database.rows.map(relate),
  };
}

/**
 * Deep copies with fresh ids throughout; the properties of a database keep theirs, so cells stay valid. What
 * is copied together belongs together: related databases are related to each other's copies, and what an
 * add-on keeps of the page that it stands on follows to the page with the copy.
 */
export function cloneBlocks(blocks: readonly Block[], holder?: CopiedHolder): Block[] {
  const copies = copyAll(blocks);
  const ids = newIdsIn(blocks, copies, holder);
  return ids.size > 0 ? followCopies(copies, ids) : copies;
}

export const cloneBlock = (block: Block): Block => cloneBlocks([block])[0] as Block;
