import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { moveBlocks } from "../../../model/blocks/moveBlocks.ts";
import { deepEqual } from "../../../model/merge/deepEqual.ts";
import type { Block } from "../../../model/records.ts";
import type { BlockList } from "../../blockList.ts";
import { writeOnAt } from "../../list/operations/writeOn.ts";
import { scrollAtEdge, scrollContainerOf } from "../edgeScroll.ts";
import { placedList } from "../placedShells.ts";
import { computeDropTarget, type DropRules, type DropTarget } from "./dropPlace.ts";

/** Where a page takes drops: everywhere in the area that scrolls, not only on its blocks. */
const dropZone = ".page-scroll, .row-peek-scroll";

/** The rules for the blocks that are dragged now. What a place allows is worked out once for a list. */
function createRules(list: BlockList): DropRules {
  const { draggingIds, grip } = list.drag;
  let known = { blocks: list.blocks, places: new Map<string, boolean>() };
  const dragged = draggingIds
    .map((id) => findBlockDeep(list.blocks, id))
    .filter((block) => block !== undefined);
  return {
    find: (id) => findBlockDeep(list.blocks, id),
    allows(id, place) {
      if (known.blocks !== list.blocks) known = { blocks: list.blocks, places: new Map() };
      const key = `${place} ${id}`;
      const answer = known.places.get(key) ?? moveBlocks(list.blocks, draggingIds, id, place) !== null;
      known.places.set(key, answer);
      return answer;
    },
    allowsPage(pageId) {
      if (!list.props.onMoveBlockToPage) return false;
      const isLinkThere = (block: Block) => block.type === "page" && block.pageId === pageId;
      if (dragged.some(isLinkThere)) return false;
      return dragged.length === 1 || !dragged.some((block) => block.type === "database");
    },
    allowsBeside: (x) => !grip || Math.abs(x - grip.x) >= grip.slack,
  };
}

function drop(list: BlockList, { blockId, place }: DropTarget): void {
  const { draggingIds } = list.drag;
  const target = findBlockDeep(list.blocks, blockId);
  if (place === "inside" && target?.type === "page") {
    for (const id of draggingIds) list.props.onMoveBlockToPage?.(id, target.pageId);
    return;
  }
  const blocks = moveBlocks(list.blocks, draggingIds, blockId, place);
  // Back where it was, it leaves no step to undo.
  if (blocks && !deepEqual(blocks, list.blocks)) list.edit({ blocks });
}

/**
 * Follows a drag for the list that owns it, with the mouse or a finger, until it ends: shows where the
 * blocks would land, scrolls at the edges, and puts them there. The layout is read once a frame.
 */
export function followDrag(list: BlockList): () => void {
  const root = list.element;
  if (!root) return () => {};
  const zone = root.closest(dropZone) ?? root;
  const area = scrollContainerOf(root);
  const rules = createRules(list);
  let point: { x: number; y: number; isInside: boolean } | null = null;
  let hasMoved = false;
  let frame = 0;

  const targetAt = (x: number, y: number) => computeDropTarget(placedList(root, [y, y]), x, y, rules);
  const look = () => {
    frame = requestAnimationFrame(look);
    if (!point) return;
    const hasScrolled = scrollAtEdge(area, point.y);
    if (!hasMoved && !hasScrolled) return;
    hasMoved = false;
    list.drag.hint(point.isInside ? targetAt(point.x, point.y) : null);
  };
  const moveTo = (x: number, y: number, isInside: boolean) => {
    hasMoved ||= point?.x !== x || point.y !== y || point.isInside !== isInside;
    point = { x, y, isInside };
  };
  const { draggingIds } = list.drag;
  const end = (target: DropTarget | null = null) => {
    // Before the blocks leave their place.
    writeOnAt(root, draggingIds[0] ?? "");
    if (target) drop(list, target);
    list.drag.end();
  };

  const controller = new AbortController();
  const listen = <Type extends keyof DocumentEventMap>(
    type: Type,
    handle: (event: DocumentEventMap[Type]) => void,
  ) => document.addEventListener(type, handle, { capture: true, passive: false, signal: controller.signal });
  const isInZone = (event: Event) => event.target instanceof Node && zone.contains(event.target);

  const follow = (event: DragEvent) => {
    const isInside = isInZone(event);
    moveTo(event.clientX, event.clientY, isInside);
    if (!isInside) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = "move";
  };
  listen("dragenter", follow);
  listen("dragover", follow);
  listen("drop", (event) => {
    if (!isInZone(event)) {
      writeOnAt(root, draggingIds[0] ?? "");
      // The side bar and the breadcrumbs take blocks too; they see the event after this.
      setTimeout(() => list.drag.end(), 0);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    end(targetAt(event.clientX, event.clientY));
  });
  listen("dragend", () => end());
  // While something is dragged there are no moves: one without a button means that the drag is over and
  // that the dragged element had gone, so that nobody said so.
  listen("pointermove", (event) => {
    if (event.pointerType === "mouse" && event.buttons === 0) end();
  });
  listen("touchmove", ({ touches: [touch] }) => {
    if (touch) moveTo(touch.clientX, touch.clientY, true);
  });
  listen("touchend", (event) => {
    const [touch] = event.changedTouches;
    event.preventDefault();
    end(touch ? targetAt(touch.clientX, touch.clientY) : null);
  });
  listen("touchcancel", () => end());

  frame = requestAnimationFrame(look);
  return () => {
    cancelAnimationFrame(frame);
    controller.abort();
  };
}
