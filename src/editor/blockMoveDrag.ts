/** Under this type a dragged block says which page it comes from, for everything that can take it there. */
export const blockMoveType = "application/norvi-block-move";

/** Under this type it names all blocks that are dragged with it, in their order. */
export const blockGroupType = "application/norvi-block-group";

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

/** One move for each block that a drag carries; none for any other drag. */
export function readBlockMoves(data: Pick<DataTransfer, "getData">): BlockMoveDrag[] {
  const held = readBlockMoveDrag(data);
  if (!held) return [];
  try {
    const ids: unknown = JSON.parse(data.getData(blockGroupType));
    if (!Array.isArray(ids) || !ids.includes(held.blockId)) return [held];
    return ids.filter((id) => typeof id === "string").map((blockId) => ({ ...held, blockId }));
  } catch {
    return [held];
  }
}
