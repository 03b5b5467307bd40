import { findBlockDeep } from "../../../model/blocks/blockWalk.ts";
import { marks } from "../../../seams/blockMarks.ts";
import type { BlockList } from "../../blockList.ts";
import { editorKindOf } from "../../kinds/editorKinds.ts";

/** How long a finger rests on a block until it is lifted, and how far it may stray meanwhile. */
const liftDelayMs = 400;
const slop = 8;

/**
 * How far a finger may stray sideways while it carries a block straight up or down: anywhere, where columns
 * stand below each other (columnGrid.css).
 */
const slack = () => (matchMedia("(width < 640px)").matches ? Number.POSITIVE_INFINITY : 48);

const controls = "button, input, textarea:not([data-editable]), select, a";

/** The block that a finger on this element would lift. Touches in the focused text select text. */
function liftedBlockId(list: BlockList, target: EventTarget | null): string | null {
  // Where nothing can be moved, a long press selects text to copy.
  if (!(target instanceof Element) || target.closest(".page-locked")) return null;
  const isHandle = target.matches(".drag-handle");
  if (!isHandle && target.closest(controls)) return null;
  const block = findBlockDeep(
    list.blocks,
    target.closest<HTMLElement>(`.${marks.shell}`)?.dataset.blockId ?? "",
  );
  if (!block) return null;
  const surface = target.closest(marks.editable);
  const isLifted = surface ? surface !== document.activeElement : editorKindOf(block).isDraggedWhole;
  return isHandle || isLifted ? block.id : null;
}

/** Lets a long press lift a block of any editor inside this one; the drag is followed elsewhere. */
export function watchTouchLift(list: BlockList): () => void {
  const root = list.element;
  if (!root) return () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;
  let from = { x: 0, y: 0 };
  let isLifted = false;

  const lift = (blockId: string) => {
    isLifted = true;
    list.fx.clearSelection();
    document.getSelection()?.removeAllRanges();
    document.body.classList.add("block-lifted");
    navigator.vibrate?.(10);
    list.drag.start([blockId], { x: from.x, slack: slack() });
  };
  const end = () => {
    clearTimeout(timer);
    // The drop comes first. A finger that left before anybody followed the drag still ends it.
    if (isLifted) setTimeout(() => list.drag.end(), 0);
    isLifted = false;
    document.body.classList.remove("block-lifted");
  };
  const controller = new AbortController();
  const options = { passive: false, signal: controller.signal };

  root.addEventListener(
    "touchstart",
    (event) => {
      clearTimeout(timer);
      const [touch, second] = event.touches;
      const blockId = touch && !second ? liftedBlockId(list, event.target) : null;
      if (!touch || !blockId) return;
      from = { x: touch.clientX, y: touch.clientY };
      timer = setTimeout(() => lift(blockId), liftDelayMs);
    },
    { passive: true, signal: controller.signal },
  );
  root.addEventListener(
    "touchmove",
    (event) => {
      const [touch] = event.touches;
      if (isLifted) event.preventDefault();
      else if (touch && Math.hypot(touch.clientX - from.x, touch.clientY - from.y) > slop)
        clearTimeout(timer);
    },
    options,
  );
  root.addEventListener("touchend", end, options);
  root.addEventListener("touchcancel", end, options);
  // Browsers begin a drag of their own when a finger rests on something that can be dragged.
  for (const type of ["contextmenu", "dragstart"])
    root.addEventListener(type, (event) => isLifted && event.preventDefault(), { ...options, capture: true });
  return () => {
    end();
    controller.abort();
  };
}
