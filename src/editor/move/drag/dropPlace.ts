import type { DropPlace } from "../../../model/blocks/moveBlocks.ts";
import type { Block } from "../../../model/records.ts";
import type { DropHint } from "../../blockList.ts";
import { type Box, firstBelow, type PlacedList, type PlacedShell } from "../placedShells.ts";

/** What a drop may do. Left and right are those of the screen. */
export interface DropRules {
  find(blockId: string): Block | undefined;
  allows(blockId: string, placement: DropPlace): boolean;
  /** Whether the dragged blocks may go into a page. */
  allowsPage(pageId: string): boolean;
}

interface Located {
  shell: PlacedShell;
  /** The pointer is beside all blocks: only this place makes sense. */
  forced?: "before" | "after";
}

const distance = (value: number, low: number, high: number) => Math.max(low - value, value - high, 0);

/** All blocks at a height, those nested deepest first. */
function rowAt(list: PlacedList, y: number): PlacedShell[] {
  const shell = list[firstBelow(list, y)];
  if (!shell || shell.isDragged || shell.box.top > y) return [];
  return [...shell.lists.toReversed().flatMap((inner) => rowAt(inner, y)), shell];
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
  const row = rowAt(list, y);
  const holds = ({ left, right }: Box) => left <= x && x <= right;
  const hit = row.find((shell) => holds(shell.box));
  if (!hit) {
    const gap = (shell: PlacedShell) => distance(x, shell.box.left, shell.box.right);
    const [first, ...others] = row;
    if (!first) return nearestTo(list, y);
    return { shell: others.reduce((near, shell) => (gap(shell) < gap(near) ? shell : near), first) };
  }
  // The empty part of a column, below its blocks.
  const column = hit.columns.find(({ box }) => holds(box));
  const last = column?.list.findLast((shell) => !shell.isDragged);
  return last ? { shell: last, forced: "after" } : { shell: hit };
}

function insideToggle(block: Block, summary: Box, y: number): boolean {
  const edge = (summary.bottom - summary.top) * 0.3;
  const isOpen = block.type === "toggle" && block.open !== false;
  if (y < summary.top + edge) return false;
  return isOpen || y <= summary.bottom - edge;
}

/** Where blocks would land when they are dropped at a point; null where nothing takes them. */
export function computeDropTarget(list: PlacedList, x: number, y: number, rules: DropRules): DropHint | null {
  const located = locateDropShell(list, x, y);
  const block = located && rules.find(located.shell.id);
  if (!located || !block) return null;
  const target = (placement: DropPlace) =>
    rules.allows(block.id, placement) ? { blockId: block.id, placement } : null;
  if (located.forced) return target(located.forced);

  const { shell } = located;
  const { left, right, top, bottom } = shell.box;
  const width = right - left;
  const side =
    x < left + Math.min(28, width * 0.12) ? "left" : x > right - Math.min(140, width * 0.25) ? "right" : null;
  const beside = side && target(side);
  if (beside) return beside;

  if (block.type === "page" && block.pageId && rules.allowsPage(block.pageId)) {
    const margin = Math.max(6, (bottom - top) * 0.2);
    if (y > top + margin && y < bottom - margin) return { blockId: block.id, placement: "inside" };
  }
  const inside = shell.summary && insideToggle(block, shell.summary, y) ? target("inside") : null;
  return inside ?? target(y < (top + bottom) / 2 ? "before" : "after");
}
