import { mapInnerLists } from "../../model/blocks/blockWalk.ts";
import { mapShared } from "../../model/mapShared.ts";
import { visitBlocks } from "../../model/merge/pageBlocks.ts";
import type { Block, DatabaseBlock, Row } from "../../model/records.ts";

/*
 * The page of a row can need the notes password while everybody may read the database. No version tells what
 * is written there, and bringing a version back leaves it as it is.
 */

function mapRows(blocks: Block[], change: (rows: Row[], database: DatabaseBlock) => Row[]): Block[] {
  return mapShared(blocks, (block) => {
    const rows = block.type === "database" ? change(block.rows, block) : undefined;
    const changed = block.type === "database" && rows && rows !== block.rows ? { ...block, rows } : block;
    return mapInnerLists(changed, (list) => mapRows(list, change));
  });
}

function databasesIn(blocks: readonly Block[]): DatabaseBlock[] {
  const found: DatabaseBlock[] = [];
  visitBlocks(blocks, (block) => {
    if (block.type === "database") found.push(block);
  });
  return found;
}

/** The ids of the rows among some blocks whose pages need the notes password. */
export function findLockedRows(blocks: readonly Block[]): ReadonlySet<string> {
  const rows = databasesIn(blocks).flatMap((database) => database.rows);
  return new Set(rows.filter(({ passwordLocked }) => passwordLocked).map(({ id }) => id));
}

/** Blocks without the pages of locked rows: of those that are locked in them, and of others. */
export function withoutLockedRows(blocks: Block[], locked: ReadonlySet<string> = new Set()): Block[] {
  const hide = (row: Row): Row => {
    if (!row.passwordLocked && !locked.has(row.id)) return row;
    const { blocks: _written, comments, cover, coverPosition, ...rest } = row;
    return { ...rest, passwordLocked: true };
  };
  return mapRows(blocks, (rows) => mapShared(rows, hide));
}

/** Blocks with the locked rows that they have now: of these only the values go back. */
export function withLockedRowsOf(present: readonly Block[], blocks: Block[]): Block[] {
  const databases = new Map(databasesIn(present).map((database) => [database.id, database]));
  return mapRows(blocks, (rows, { id }) => {
    const left = new Map(databases.get(id)?.rows.map((row) => [row.id, row]));
    const kept = mapShared(rows, (row) => {
      const now = left.get(row.id);
      left.delete(row.id);
      return now && (now.passwordLocked || row.passwordLocked) ? { ...now, cells: row.cells } : row;
    });
    // Nothing could ever bring back what is written in one that was made later.
    const later = [...left.values()].filter(({ passwordLocked }) => passwordLocked);
    return later.length > 0 ? [...kept, ...later] : kept;
  });
}
