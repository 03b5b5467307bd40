import { asLocked } from "./addonMemory.ts";
import { innerLists, mapInnerLists } from "./blocks/blockWalk.ts";
import { databasesIn } from "./databaseIndex.ts";
import { deepEqual } from "./merge/deepEqual.ts";
import { isBlankLine } from "./pageRules.ts";
import type { Block, DatabaseBlock, Row } from "./records.ts";

/*
 * What a lock keeps as it is. Asked at every letter: only what is another object is looked at.
 */

/** Rows have locks of their own, and how a database is arranged follows from its properties: neither is text. */
function aloneAsText(block: Block): Partial<Block> {
  switch (block.type) {
    case "database": {
      const { id, type, title, textColor, backgroundColor } = block;
      return { id, type, title, textColor, backgroundColor };
    }
    case "view":
      return { ...block, layout: undefined };
    // Add-ons draw the pictures of their blocks a moment after a change. What they remember is no text.
    case "addon":
      return { ...asLocked(block), preview: undefined };
    default:
      return mapInnerLists(block, () => []);
  }
}

function isSameAsText(a: Block, b: Block): boolean {
  if (a === b) return true;
  if (a.type !== b.type || !deepEqual(aloneAsText(a), aloneAsText(b))) return false;
  if (a.type === "database") return true;
  const [one, other] = [innerLists(a), innerLists(b)];
  return one.length === other.length && one.every((list, at) => areSameAsText(list, other[at]));
}

/** Whether two lists of blocks say the same. */
export function areSameAsText(a: readonly Block[] = [], b: readonly Block[] = []): boolean {
  return a === b || (a.length === b.length && a.every((block, at) => isSameAsText(block, b[at] as Block)));
}

/** Blocks without the links to some pages, and without the empty lines that such links leave behind. */
export function withoutLinks(blocks: Block[], isLeftOut: (pageId: string) => boolean): Block[] {
  return blocks.flatMap((block) => {
    if (isBlankLine(block) || (block.type === "page" && isLeftOut(block.pageId))) return [];
    return block.type === "database"
      ? [block]
      : [mapInnerLists(block, (list) => withoutLinks(list, isLeftOut))];
  });
}

/** What two lists do not share at their beginning and end: after a letter, one item of each. */
function differing<Item>(a: readonly Item[], b: readonly Item[]): [readonly Item[], readonly Item[]] {
  const shorter = Math.min(a.length, b.length);
  let start = 0;
  while (start < shorter && a[start] === b[start]) start++;
  let end = 0;
  while (end < shorter - start && a[a.length - 1 - end] === b[b.length - 1 - end]) end++;
  return [a.slice(start, a.length - end), b.slice(start, b.length - end)];
}

export interface FoundRow {
  database: DatabaseBlock;
  row: Row;
}

/**
 * The first row for which `isHeld` is true, among those that differ between two states of a page. It is asked with
 * the row as it is in the later one, or without when the row is gone from its database.
 */
export function findChangedRow(
  before: readonly Block[],
  after: readonly Block[],
  isHeld: (row: Row, next: Row | undefined) => boolean,
): FoundRow | undefined {
  let databases: Map<string, DatabaseBlock> | undefined;
  const lookInMoved = (block: Block): FoundRow | undefined => {
    for (const database of databasesIn([block])) {
      databases ??= new Map(databasesIn(after).map((one) => [one.id, one]));
      const next = databases.get(database.id);
      const found = next && lookInRows(database, next);
      if (found) return found;
    }
    return undefined;
  };
  const lookInRows = (database: DatabaseBlock, next: DatabaseBlock): FoundRow | undefined => {
    const [was, now] = differing(database.rows, next.rows);
    const rows = new Map(now.map((row) => [row.id, row]));
    for (const row of was) {
      const later = rows.get(row.id);
      if (row === later) continue;
      if (isHeld(row, later)) return { database, row };
      const found = row.blocks && later?.blocks && look(row.blocks, later.blocks);
      if (found) return found;
    }
    return undefined;
  };
  const look = (was: readonly Block[], now: readonly Block[]): FoundRow | undefined => {
    const [gone, come] = differing(was, now);
    const blocks = new Map(come.map((block) => [block.id, block]));
    for (const block of gone) {
      const next = blocks.get(block.id);
      if (block === next) continue;
      let found: FoundRow | undefined;
      if (next?.type !== block.type) found = lookInMoved(block);
      else if (block.type === "database") found = lookInRows(block, next as DatabaseBlock);
      else found = look(innerLists(block).flat(), innerLists(next).flat());
      if (found) return found;
    }
    return undefined;
  };
  return look(before, after);
}
