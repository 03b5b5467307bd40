/** What a drag carries when it can move pages. */
export const pageDragType = "application/norvi-page";
export const blockDragType = "application/norvi-block-move";

/** A block that is dragged out of a page. */
export interface BlockMoveDrag {
  blockId: string;
  pageId: string;
}

export type DragKind = "page" | "block";

/** Which of the drags that move pages this is; null for every other drag. */
export function dragKind(data: Pick<DataTransfer, "types">): DragKind | null {
  if (data.types.includes(blockDragType)) return "block";
  return data.types.includes(pageDragType) ? "page" : null;
}

export function readBlockMoveDrag(data: Pick<DataTransfer, "getData">): BlockMoveDrag | null {
  try {
    const { blockId, pageId } = JSON.parse(data.getData(blockDragType)) as Partial<BlockMoveDrag>;
    return blockId && pageId ? { blockId, pageId } : null;
  } catch {
    return null;
  }
}
