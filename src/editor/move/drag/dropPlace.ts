import type { DropPlace } from "../../../model/blocks/moveBlocks.ts";
import type { Block } from "../../../model/records.ts";
import type { DropHint } from "../../blockList.ts";
import { type Box, firstBelow, type PlacedList, type PlacedShell } from "../placedShells.ts";

/** What a drop may do. Left and right are the order of columns, which runs with the language. */
export interface DropRules {
  find(blockId: string): Block | undefined;
  allows(blockId: string, place: DropPlace): boolean;
  /** Whether the dragged blocks may go into a page. */
  allowsPage(pageId: string): boolean;
  /** Whether a drop at this place across the page may make columns. */
  allowsBeside(x: number): boolean;
}

/** Where a drop lands: the hint has the sides of the screen, `place` those of the order of columns. */
export interface DropTarget extends DropHint {
  place: DropPlace;
}

interface Located {
  shell: PlacedShell;
  /** The pointer is beside all blocks: only this place makes sense. */
  forced?: "before" | "after";
}

/** A block at the height of the pointer, and the list in which it stands. */
interface AtHeight {
  shell: PlacedShell;
  list: PlacedList;
}

/** The room before a block where its handle stands. What is dragged by it and goes straight down stays in there. */
const handleRoom = 28;

const distance = (value: number, low: number, high: number) => Math.max(low - value, value - high, 0);

/** How far a place lies behind the edge at which a block begins; negative in the margin before it. */
const depthIn = ({ left, right }: Box, isRtl: boolean, x: number) => (isRtl ? right - x : x - left);

function holds(box: Box, isRtl: boolean, x: number): boolean {
  const depth = depthIn(box, isRtl, x);
  return depth >= -handleRoom && depth <= box.right - box.left;
}

type PlacedColumn = PlacedShell["columns"][number];

/** The column that a point belongs to. On a narrow screen they stand below each other. */
function columnAt({ columns, isRtl }: PlacedShell, x: number, y: number): PlacedColumn | undefined {
  const [first, second] = columns;
  const areStacked = first && second && second.box.top >= first.box.bottom;
  if (areStacked) return columns.findLast(({ box }) => box.top <= y) ?? first;
  return columns.findLast(({ box }) => depthIn(box, isRtl, x) >= -handleRoom) ?? first;
}

/** All blocks at a height, those nested deepest first. */
function rowAt(list: PlacedList, x: number, y: number): AtHeight[] {
  const shell = list[firstBelow(list, y)];
  if (!shell || shell.box.top > y) return [];
  if (shell.isDragged) return [{ shell, list }];
  const column = columnAt(shell, x, y);
  const inner = column ? [column.list] : shell.lists;
  return [...inner.flatMap((nested) => rowAt(nested, x, y)), { shell, list }];
}

/** The block next to a gap, above or below, whichever is nearer. */
function nearestTo(list: PlacedList, y: number): Located | null {
  const at = firstBelow(list, y);
  const above = list.slice(0, at).findLast((shell) => !shell.isDragged);
  const below = list.slice(at).find((shell) => !shell.isDragged);
  const gap = (shell: PlacedShell) => distance(y, shell.box.top, shell.box.bottom);
  const shell = above && below ? (gap(below) < gap(above) ? below : above) : (above ?? below);
  if (!shell) return null;
  return { shell, forced: y < (shell.box.top + shell.box.bottom) / 2 ? "before" : "after" };
}

/** The block that a drop at this point is about. */
function locateDropShell(list: PlacedList, x: number, y: number): Located | null {
  const row = rowAt(list, x, y);
  const gap = ({ shell }: AtHeight) => distance(x, shell.box.left, shell.box.right);
  const [first, ...others] = row;
  if (!first) return nearestTo(list, y);
  const hit = row.find(({ shell }) => holds(shell.box, shell.isRtl, x));
  const { shell, list: around } =
    hit ?? others.reduce((near, other) => (gap(other) < gap(near) ? other : near), first);
  // Over what is dragged itself, it stays among its neighbours.
  if (shell.isDragged) return nearestTo(around, y);
  if (!hit) return { shell };
  // The empty part of a column, below its blocks.
  const last = columnAt(shell, x, y)?.list.findLast((inner) => !inner.isDragged);
  return last ? { shell: last, forced: "after" } : { shell };
}

/** The side of a block at which a point makes columns. The band where the block begins is the narrower one. */
function sideAt({ box, isRtl }: PlacedShell, x: number): "left" | "right" | null {
  const width = box.right - box.left;
  const depth = depthIn(box, isRtl, x);
  if (depth >= 0 && depth < Math.min(28, width * 0.12)) return "left";
  return depth > width - Math.min(140, width * 0.25) ? "right" : null;
}

function insideToggle(block: Block, summary: Box, y: number): boolean {
  const edge = (summary.bottom - summary.top) * 0.3;
  const isOpen = block.type === "toggle" && block.open !== false;
  if (y < summary.top + edge) return false;
  return isOpen || y <= summary.bottom - edge;
}

const otherSide = { left: "right", right: "left" } as const;

/** Where blocks would land when they are dropped at a point; null where nothing takes them. */
export function computeDropTarget(
  list: PlacedList,
  x: number,
  y: number,
  rules: DropRules,
): DropTarget | null {
  const located = locateDropShell(list, x, y);
  const block = located && rules.find(located.shell.id);
  if (!located || !block) return null;
  const { shell } = located;
  const target = (place: DropPlace): DropTarget | null => {
    if (!rules.allows(block.id, place)) return null;
    const isMirrored = shell.isRtl && (place === "left" || place === "right");
    return { blockId: block.id, place, placement: isMirrored ? otherSide[place] : place };
  };
  if (located.forced) return target(located.forced);

  const side = rules.allowsBeside(x) ? sideAt(shell, x) : null;
  const beside = side && target(side);
  if (beside) return beside;

  const { top, bottom } = shell.box;
  if (block.type === "page" && block.pageId && rules.allowsPage(block.pageId)) {
    const margin = Math.max(6, (bottom - top) * 0.2);
    if (y > top + margin && y < bottom - margin)
      return { blockId: block.id, place: "inside", placement: "inside" };
  }
  const inside = shell.summary && insideToggle(block, shell.summary, y) ? target("inside") : null;
  return inside ?? target(y < (top + bottom) / 2 ? "before" : "after");
}
