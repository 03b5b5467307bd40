import { blockMoveType } from "../../editor/blockMoveDrag.ts";

/** What a page dragged from the tree carries. */
export const pageDragType = "application/norvi-page";

export type DragKind = "page" | "block";

/** Which of the drags that move pages this is; null for every other drag. */
export function dragKind(data: Pick<DataTransfer, "types">): DragKind | null {
  if (data.types.includes(blockMoveType)) return "block";
  return data.types.includes(pageDragType) ? "page" : null;
}
