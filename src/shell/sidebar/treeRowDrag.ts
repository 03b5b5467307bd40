import type { DragEvent } from "react";
import { readBlockMoves } from "../../editor/blockMoveDrag.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { dragKind, pageDragType } from "./dragData.ts";
import type { TreeActions } from "./PageTreeItem.tsx";
import { dropPosition, pageMoveTo, type TreeRow } from "./treeDrops.ts";
import type { TreeState } from "./treeState.ts";

/** What a row of the tree hears of drags: it is carried itself, and takes pages and blocks. */
export function treeRowDrag(treeRow: TreeRow, pages: PageMap, tree: TreeState, actions: TreeActions) {
  const { id } = treeRow.page;
  return {
    onDragStart(event: DragEvent<HTMLElement>) {
      event.stopPropagation();
      event.dataTransfer.effectAllowed = "move";
      event.dataTransfer.setData(pageDragType, id);
      tree.draggedId = id;
    },
    onDragEnd: () => tree.endDrag(),
    onDragLeave(event: DragEvent<HTMLElement>) {
      if (!event.currentTarget.contains(event.relatedTarget as Node | null) && tree.dropOn(id))
        tree.setDrop(null);
    },
    onDragOver(event: DragEvent<HTMLElement>) {
      const kind = dragKind(event.dataTransfer);
      if (!kind) return;
      event.preventDefault();
      event.stopPropagation();
      const position = dropPosition(kind, event.clientY, event.currentTarget.getBoundingClientRect());
      // What a drag carries can be read only when it ends; a page of this very tree is known before.
      const isRefused = tree.draggedId !== "" && !pageMoveTo(pages, tree.draggedId, treeRow, position);
      event.dataTransfer.dropEffect = isRefused ? "none" : "move";
      tree.setDrop(isRefused ? null : { id, kind, position });
    },
    onDrop(event: DragEvent<HTMLElement>) {
      if (!dragKind(event.dataTransfer)) return;
      // A drop that the row refuses ends here, too: beside it, it would throw the page out to the top level.
      event.preventDefault();
      event.stopPropagation();
      const position = tree.dropOn(id)?.position ?? "into";
      tree.endDrag();
      const moves = readBlockMoves(event.dataTransfer);
      if (moves.length > 0) {
        if (moves[0]?.pageId === id) return;
        for (const { blockId, pageId } of moves) actions.onMoveBlockToPage(blockId, pageId, id);
        tree.setExpanded(id, true);
        return;
      }
      const draggedId = event.dataTransfer.getData(pageDragType);
      const move = pageMoveTo(pages, draggedId, treeRow, position);
      if (!move) return;
      if (move.beforeId === undefined) actions.onMovePage(draggedId, move.parentId);
      else actions.onMovePage(draggedId, move.parentId, move.beforeId);
      if (position === "into") tree.setExpanded(id, true);
    },
  };
}
