import type { DragEvent } from "react";
import type { Block } from "../../../model/records.ts";
import { findBlockElement } from "../../../seams/blockMarks.ts";
import type { BlockList } from "../../blockList.ts";
import { type BlockMoveDrag, blockGroupType, blockMoveType } from "../../blockMoveDrag.ts";

/** A hand on a handle begins at the edge of the blocks, one on a block itself anywhere across them. */
const slackOfHandle = 16;
const slackOfBlock = 48;

/** Begins to drag a block, or the whole selection when the block is part of it. */
export function startBlockDrag(list: BlockList, event: DragEvent, block: Block): void {
  const { selectedIds } = list.state;
  const isGroup = selectedIds.length > 1 && selectedIds.includes(block.id);
  const ids = isGroup ? selectedIds : [block.id];
  if (!isGroup) list.fx.clearSelection();

  const { dataTransfer } = event;
  const { sourcePageId } = list.props;
  dataTransfer.effectAllowed = "move";
  dataTransfer.setData("text/norvi-block", block.id);
  dataTransfer.setData(blockGroupType, JSON.stringify(ids));
  // Moving a database asks first, which nobody could answer for some of several blocks.
  const isTaken = !isGroup || !list.blocks.some(({ id, type }) => type === "database" && ids.includes(id));
  if (sourcePageId && isTaken) {
    const move: BlockMoveDrag = { blockId: block.id, pageId: sourcePageId };
    dataTransfer.setData(blockMoveType, JSON.stringify(move));
  }
  const shell = list.element && findBlockElement(list.element, block.id);
  if (shell) dataTransfer.setDragImage(shell, 0, 12);
  const isByHandle = event.target instanceof Element && event.target.matches(".drag-handle");
  list.drag.start(ids, { x: event.clientX, slack: isByHandle ? slackOfHandle : slackOfBlock });
}
