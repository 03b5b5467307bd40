/*
 * Checks drops without a browser: a page written as text is laid out into boxes by simple
 * arithmetic, `computeDropTarget` is asked about a point, and the move it names is carried out and
 * written back as text. Each case runs a second time with page and pointer mirrored and must give
 * the same text. The ids in `dragged` are shared by the module and have to be set before the
 * layout, which marks the dragged shells with them.
 */
import { expect, test } from "vitest";
import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { moveBlocks } from "../../../model/blocks/moveBlocks.ts";
import { isNestingBlock } from "../../../model/pageRules.ts";
import type { Block } from "../../../model/records.ts";
import { readList, writeList } from "../../testing/listFixture.ts";
import type { Box, PlacedList, PlacedShell } from "../placedShells.ts";
import { computeDropTarget } from "./dropPlace.ts";

/** Lays blocks out as a page would: lines of 20 pixels, nested lists 28 to the right, columns side by side. */
function layOut(blocks: readonly Block[], left: number, right: number, top: number): PlacedShell[] {
  const shells: PlacedShell[] = [];
  for (const block of blocks) {
    const shell = layOutBlock(block, left, right, top);
    shells.push(shell);
    top = shell.box.bottom;
  }
  return shells;
}

/**
 * An empty list ends where it begins.
 */
const endOf = (list: PlacedList, top: number) => list.at(-1)?.box.bottom ?? top;

/**
 * Gives a block its box together with all that is nested in it, so a parent's box covers its own
 * line and those of its children.
 */
function layOutBlock(block: Block, left: number, right: number, top: number): PlacedShell {
  const base = { id: block.id, isDragged: dragged.includes(block.id), isRtl: false };
  if (block.type === "columns") {
    const width = (right - left) / block.columns.length;
    const lists = block.columns.map((column, index) =>
      layOut(column.blocks, left + index * width, left + (index + 1) * width, top),
    );
    // All columns reach down to the end of the longest one. This leaves an empty part below a
    // short column, in which a drop can be tried.
    const bottom = Math.max(...lists.map((list) => endOf(list, top)));
    const columns = lists.map((list, index) => ({
      list,
      box: { left: left + index * width, right: left + (index + 1) * width, top, bottom },
    }));
    return { ...base, box: { left, right, top, bottom }, lists, columns, summary: null };
  }
  const summary: Box = { left, right, top, bottom: top + 20 };
  // The children of a closed toggle get no boxes, as they take no room on the page.
  const isOpen = isNestingBlock(block) && !(block.type === "toggle" && block.open === false);
  const inner = isOpen && block.children ? layOut(block.children, left + 28, right, top + 20) : [];
  const box = { left, right, top, bottom: endOf(inner, top + 20) };
  return { ...base, box, lists: [inner], columns: [], summary: block.type === "toggle" ? summary : null };
}

/**
 * Read during the layout and again by the rule that tries a move.
 */
let dragged: string[] = [];

/**
 * Left and right change places: a nested box from 28 to 1000 becomes one from 0 to 972.
 */
const mirroredBox = (box: Box): Box => ({ ...box, left: 1000 - box.right, right: 1000 - box.left });
/** The same page in a language that runs from right to left. */
const mirrored = (list: PlacedList): PlacedShell[] =>
  list.map((shell) => ({
    ...shell,
    isRtl: true,
    box: mirroredBox(shell.box),
    lists: shell.lists.map(mirrored),
    columns: shell.columns.map(({ box, list: inner }) => ({ box: mirroredBox(box), list: mirrored(inner) })),
    summary: shell.summary && mirroredBox(shell.summary),
  }));

/** Drops the block whose text is "X" at a point of a page 1000 pixels wide. */
function drop(page: string, x: number, y: number, isRtl = false): string {
  const blocks = readList(page);
  // Searches depth first, through children and columns, so the dragged block may stand at any
  // level.
  const find = (test: (block: Block) => boolean, list = blocks): Block | undefined => {
    for (const block of list) {
      const nested = [
        ...(block.children ?? []),
        ...(block.type === "columns" ? block.columns.flatMap((column) => column.blocks) : []),
      ];
      const found = test(block) ? block : find(test, nested);
      if (found) return found;
    }
    return undefined;
  };
  dragged = [find((block) => "content" in block && block.content === "X")?.id ?? ""];
  const placed = layOut(blocks, 0, 1000, 0);
  // The point is mirrored along with the boxes, so it keeps its distance from the edge at which a
  // block begins.
  const target = computeDropTarget(isRtl ? mirrored(placed) : placed, isRtl ? 1000 - x : x, y, {
    find: (id) => findBlockDeep(blocks, id),
    // A place is allowed when the move itself can be made; null means that it was refused.
    allows: (id, placement) => moveBlocks(blocks, dragged, id, placement) !== null,
    allowsPage: () => false,
    allowsBeside: () => true,
  });
  if (!target) return "nowhere";
  return writeList(moveBlocks(blocks, dragged, target.blockId, target.place) ?? []);
}

// Top-level blocks are 1000 wide and 20 high, so heights 0 to 20 belong to the first line. At x =
// -17 the pointer is 17 before the page, within the 28 kept for handles: a block at the margin is
// met, but one nested at 28 lies 45 away and is passed over. At x = 11 the nested block is only 17
// away and is met. At x = 995 the fourth column's block offers its right side, the rules refuse a
// fifth column, and y = 10, its middle, falls to "after".
test.each([
  ["the lower half of a block is behind it", "X / a / b", 500, 35, "a / X / b"],
  ["the upper half is in front of it", "a / b / X", 500, 22, "a / X / b"],
  ["the left edge makes columns", "a / X", 10, 10, "«X | a»"],
  ["the right edge makes columns", "a / X", 990, 10, "«a | X»"],
  ["a fifth column is never made", "«a | b | c | d» / X", 995, 10, "«a | b | c | d / X»"],
  ["below a short column is its end", "«a | b / c» / X", 250, 30, "«a / X | b / c»"],
  ["a closed toggle opens for what lands on it", "> t {c} / X", 500, 10, "> t {c / X}"],
  ["below everything is the end", "X / a / b", 500, 900, "a / b / X"],
  ["above everything is the beginning", "a / b / X", 500, -50, "X / a / b"],
  ["a nested block is met before what holds it", "- a {b} / X", 500, 35, "- a {b / X}"],
  ["nothing goes into itself", "- X {b}", 500, 30, "nowhere"],
  ["the margin of the handles is no edge", "a / b / X", -17, 5, "X / a / b"],
  ["a nested block stays in its list", "- a {X / b / c}", 11, 75, "- a {b / c / X}"],
  ["a handle leads past what is nested deeper", "X / - a {b / c}", -17, 65, "- a {b / c} / X"],
  ["a block stays in its column", "«a / b | X / c / d»", 483, 55, "«a / b | c / d / X»"],
  ["over itself a block stays where it is", "- a {b / X / c} / d", 11, 50, "- a {b / X / c} / d"],
])("%s", (_name, page, x, y, result) => {
  expect(drop(page, x, y)).toBe(result);
  // The text lists columns in their order and not by sides of the screen, so the same result is
  // expected.
  expect(drop(page, x, y, true), "from right to left").toBe(result);
});
