/*
 * Takes blocks out of a tree or moves them within it, copying what changes and leaving the given
 * lists as they were. A move first collects the chosen blocks, then removes them, and at last
 * looks for the target in what is left and inserts them there. In the inserting functions
 * undefined means that the target was not found here and the search goes on, while null means that
 * it was found and refuses, which ends the search. `around` gathers the surroundings on the way
 * down, so that each kind can be checked against all of them.
 */
import { newId } from "../ids.ts";
import type { Surroundings } from "../kinds/blockKind.ts";
import { mayStandIn } from "../kinds/blockKinds.ts";
import { createBlock } from "../kinds/textKinds.ts";
import { mapShared } from "../mapShared.ts";
import { dropEmptyPlaceholder, isNestingBlock } from "../pageRules.ts";
import type { Block, ColumnsBlock, LayoutColumn } from "../records.ts";
import { containsBlock, innerLists, mapInnerLists, nestedLists } from "./blockWalk.ts";

export const maxColumns = 4;
const fitsColumn = (block: Block) => mayStandIn(block, ["columns"]);

/** An editor always has a block to write in. */
const orPlaceholder = (blocks: Block[]) => (blocks.length > 0 ? blocks : [createBlock()]);

/**
 * Takes the first matching block out of a tree, rows' pages included, and puts others in its place.
 * Null when none matches; only the way to the block is copied.
 */
export function takeBlock(
  blocks: Block[],
  idOrTest: string | ((block: Block) => boolean),
  replacement: readonly Block[] = [],
): { blocks: Block[]; taken: Block } | null {
  const matches = typeof idOrTest === "string" ? (block: Block) => block.id === idOrTest : idOrTest;
  const index = blocks.findIndex(matches);
  const taken = blocks[index];
  // This whole list is tested before any nested one, so a match at this level wins over one deeper
  // in an earlier block. A nested list that loses its only block gets a placeholder as well.
  if (taken) return { blocks: orPlaceholder(blocks.toSpliced(index, 1, ...replacement)), taken };

  for (const [at, block] of blocks.entries()) {
    for (const list of innerLists(block)) {
      const found = takeBlock(list, matches, replacement);
      if (!found) continue;
      // The list is recognised by identity, so its siblings in the same block stay as they are.
      const changed = mapInnerLists(block, (inner) => (inner === list ? found.blocks : inner));
      return { blocks: blocks.with(at, changed), taken: found.taken };
    }
  }
  return null;
}

export type DropPlace = "before" | "after" | "inside" | "left" | "right";

/**
 * A chosen block is taken whole and not searched further: one nested in another chosen block
 * travels inside it and is not listed twice. The result follows the order of the tree, not that of
 * the ids.
 */
function collect(blocks: readonly Block[], ids: ReadonlySet<string>): Block[] {
  return blocks.flatMap((block) =>
    ids.has(block.id) ? [block] : nestedLists(block).flatMap((list) => collect(list, ids)),
  );
}

/** What stays of a set of columns: one that lost all of its blocks goes, and a single one gives up its frame. */
export function remainingColumns(before: ColumnsBlock, columns: LayoutColumn[]): Block[] {
  // Columns are compared by position, so `columns` must still line up with `before`. One that was
  // already empty and did not change stays. If one of two columns loses its only block, the blocks
  // of the other move up into the surrounding list.
  const filled = columns.filter(
    (column, index) => column === before.columns[index] || column.blocks.length > 0,
  );
  return filled.length > 1 ? [{ ...before, columns: filled }] : (filled[0]?.blocks ?? []);
}

/**
 * Returns the very same list when nothing in it was removed; the comparisons by identity below
 * rely on that to leave untouched columns shared.
 */
function remove(blocks: Block[], ids: ReadonlySet<string>): Block[] {
  let isChanged = false;
  const kept = blocks.flatMap((block) => {
    if (ids.has(block.id)) {
      isChanged = true;
      return [];
    }
    if (block.type !== "columns") {
      if (!isNestingBlock(block)) return [block];
      const changed = mapInnerLists(block, (list) => remove(list, ids));
      isChanged ||= changed !== block;
      return [changed];
    }
    const columns = mapShared(block.columns, (column) => {
      const inner = remove(column.blocks, ids);
      return inner === column.blocks ? column : { ...column, blocks: inner };
    });
    if (columns === block.columns) return [block];
    isChanged = true;
    return remainingColumns(block, columns);
  });
  return isChanged ? kept : blocks;
}

const newColumn = (blocks: Block[]): LayoutColumn => ({ id: newId("column"), blocks });

function addColumn(set: ColumnsBlock, index: number, moved: Block[]): ColumnsBlock | null {
  // In a move the blocks are already out of their old place here. With four columns, dragging the
  // only block of one beside another leaves three, so the new column still fits.
  if (set.columns.length >= maxColumns || !moved.every(fitsColumn)) return null;
  return { ...set, columns: set.columns.toSpliced(index, 0, newColumn(moved)) };
}

/** The list with the moved blocks at a block of this very list; null when they may not go there. */
function insertAt(
  blocks: Block[],
  index: number,
  moved: Block[],
  place: DropPlace,
  around: readonly Surroundings[],
): Block[] | null {
  const target = blocks[index];
  if (!target) return null;
  if (place === "before" || place === "after") {
    if (!moved.every((block) => mayStandIn(block, around))) return null;
    return blocks.toSpliced(place === "before" ? index : index + 1, 0, ...moved);
  }
  if (place === "inside") {
    const inside = [...around, "children"] as const;
    if (target.type !== "toggle" || !moved.every((block) => mayStandIn(block, inside))) return null;
    // An empty placeholder gives way to the moved blocks, and the toggle opens so that they can be
    // seen.
    const children = [...dropEmptyPlaceholder(target.children), ...moved];
    return blocks.with(index, { ...target, open: true, children });
  }
  // Columns may not stand within columns at any depth. Blocks directly in a column were handled by
  // `insertIntoColumns`, so this refuses targets deeper down, such as those in a toggle inside a
  // column.
  if (around.includes("columns") || !moved.every(fitsColumn)) return null;
  if (target.type === "columns") {
    const set = addColumn(target, place === "left" ? 0 : target.columns.length, moved);
    return set && blocks.with(index, set);
  }
  if (!fitsColumn(target)) return null;
  const sides = [newColumn([target]), newColumn(moved)];
  return blocks.with(index, {
    id: newId("columns"),
    type: "columns",
    columns: place === "left" ? sides.reverse() : sides,
  });
}

/** Undefined when the target is not here, null when it refuses. */
function insertInto(
  blocks: Block[],
  targetId: string,
  moved: Block[],
  place: DropPlace,
  around: readonly Surroundings[],
): Block[] | null | undefined {
  const index = blocks.findIndex((block) => block.id === targetId);
  if (index !== -1) return insertAt(blocks, index, moved, place, around);

  for (const [at, block] of blocks.entries()) {
    if (block.type === "columns") {
      const result = insertIntoColumns(block, targetId, moved, place, around);
      // A refusal is passed on as null and not mistaken for "not found", which would continue the
      // search.
      if (result !== undefined) return result && blocks.with(at, result);
    } else if (isNestingBlock(block) && block.children) {
      const children = insertInto(block.children, targetId, moved, place, [...around, "children"]);
      if (children !== undefined) return children && blocks.with(at, { ...block, children });
    }
  }
  return undefined;
}

function insertIntoColumns(
  set: ColumnsBlock,
  targetId: string,
  moved: Block[],
  place: DropPlace,
  around: readonly Surroundings[],
): ColumnsBlock | null | undefined {
  for (const [index, column] of set.columns.entries()) {
    const isBeside = place === "left" || place === "right";
    // Beside a block that stands in a column means a further column in the same set, not a new set
    // inside that column.
    if (isBeside && column.blocks.some((block) => block.id === targetId)) {
      return addColumn(set, place === "left" ? index : index + 1, moved);
    }
    const blocks = insertInto(column.blocks, targetId, moved, place, [...around, "columns"]);
    if (blocks !== undefined)
      return blocks && { ...set, columns: set.columns.with(index, { ...column, blocks }) };
  }
  return undefined;
}

/**
 * Moves blocks next to, into or beside another one. Null when the place refuses them; a refused move
 * changes nothing.
 */
export function moveBlocks(
  blocks: Block[],
  ids: readonly string[],
  targetId: string,
  place: DropPlace,
): Block[] | null {
  const wanted = new Set(ids);
  const moved = collect(blocks, wanted);
  if (moved.length === 0 || wanted.has(targetId)) return null;
  // A target inside a moved block would be taken out along with it, leaving no place to insert at.
  if (moved.some((block) => containsBlock(block, targetId))) return null;
  // Removing has to come first: the moved blocks keep their ids, so removing afterwards would take
  // them out of their new place too. If this dissolves a set of two columns, a drop to the left of
  // the block that remained builds a new set around both.
  const rest = remove(blocks, new Set(moved.map((block) => block.id)));
  const result = insertInto(rest, targetId, moved, place, []);
  return result ? orPlaceholder(result) : null;
}
