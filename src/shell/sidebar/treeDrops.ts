import type { PageMap } from "../../model/pageMap.ts";
import { isWithin } from "../../model/pageTree.ts";
import type { Page } from "../../model/records.ts";
import type { DragKind } from "./dragData.ts";

export type DropPosition = "before" | "into" | "after";

/** The upper and the lower quarter of a row stand for the gaps beside it. */
export function dropPosition(kind: DragKind, y: number, row: Pick<DOMRect, "top" | "height">): DropPosition {
  if (kind === "block") return "into";
  const share = (y - row.top) / row.height;
  return share < 0.25 ? "before" : share > 0.75 ? "after" : "into";
}

/** Stands for "behind all siblings", where leaving the sibling out means "simply into that page". */
export const atTheEnd = "";

export interface PageMove {
  parentId: string | null;
  beforeId?: string;
}

/** A row of the tree as it is drawn. */
export interface TreeRow {
  page: Page;
  depth: number;
  /** The first sub-page, while sub-pages are shown. */
  firstShownChildId: string | undefined;
  nextSiblingId: string | undefined;
}

/** Where a dragged page goes when it is let go on a row; null when it cannot go there. */
export function pageMoveTo(
  pages: PageMap,
  draggedId: string,
  { page, depth, firstShownChildId, nextSiblingId }: TreeRow,
  position: DropPosition,
): PageMove | null {
  if (!draggedId || isWithin(pages, page.id, draggedId)) return null;
  if (position === "into") return { parentId: page.id };
  if (position === "after" && firstShownChildId) return { parentId: page.id, beforeId: firstShownChildId };
  // A page whose parent is missing is shown at the top, and that is where its neighbours go.
  const parentId = depth === 0 ? null : page.parentId;
  return { parentId, beforeId: position === "before" ? page.id : (nextSiblingId ?? atTheEnd) };
}
