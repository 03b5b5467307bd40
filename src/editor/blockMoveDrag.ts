/** Under this type a dragged block says which page it comes from, for everything that can take it there. */
export const blockMoveType = "application/norvi-block-move";

export interface BlockMoveDrag {
  blockId: string;
  pageId: string;
}

/** The block that a drag carries; null for any other drag. */
export function readBlockMoveDrag(data: Pick<DataTransfer, "getData">): BlockMoveDrag | null {
  try {
    const { blockId, pageId } = JSON.parse(data.getData(blockMoveType)) as Record<string, unknown>;
    return typeof blockId === "string" && typeof pageId === "string" && blockId && pageId
      ? { blockId, pageId }
      : null;
  } catch {
    return null;
  }
}
