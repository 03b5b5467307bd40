import { isSameList } from "../../../model/merge/mergeLists.ts";
import { screenLength } from "../../../ui/screenLength.ts";
import type { BlockList } from "../../blockList.ts";
import { scrollAtEdge, scrollContainerOf } from "../edgeScroll.ts";
import { type Box, firstBelow, type PlacedList, placedList } from "../placedShells.ts";

/** How far the pointer moves until a press becomes a selection. */
const threshold = 5;

/** The blocks of a list that a box touches. */
function blocksIn(list: PlacedList, box: Box): string[] {
  const ids: string[] = [];
  for (let index = firstBelow(list, box.top - 0.5); index < list.length; index++) {
    const shell = list[index];
    if (!shell || shell.box.top > box.bottom) break;
    if (shell.box.left <= box.right && shell.box.right >= box.left) ids.push(shell.id);
  }
  return ids;
}

/** A click ends every press; the one after a selection must not undo it. */
export function swallowClick(): void {
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", swallow, true);
  setTimeout(() => window.removeEventListener("click", swallow, true), 0);
}

/**
 * Selects blocks with a box drawn from a press on. Nothing happens until the pointer has moved a
 * little. The answer stops it; what is selected then stays.
 */
export function armMarquee(list: BlockList, press: PointerEvent, frameElement: HTMLElement): () => void {
  const editor = list.element;
  if (!editor) return () => {};
  const area = scrollContainerOf(editor);
  const from = { x: press.clientX + area.scrollLeft, y: press.clientY + area.scrollTop };
  let point = { x: press.clientX, y: press.clientY };
  let isActive = false;
  let hasMoved = false;
  let frame = 0;

  const update = () => {
    const [startX, startY] = [from.x - area.scrollLeft, from.y - area.scrollTop];
    const box = {
      left: Math.min(startX, point.x),
      top: Math.min(startY, point.y),
      right: Math.max(startX, point.x, Math.min(startX, point.x) + 1),
      bottom: Math.max(startY, point.y, Math.min(startY, point.y) + 1),
    };
    const origin = editor.getBoundingClientRect();
    const { style } = frameElement;
    style.translate = `${screenLength(box.left - origin.left)} ${screenLength(box.top - origin.top)}`;
    style.width = screenLength(box.right - box.left);
    style.height = screenLength(box.bottom - box.top);
    const selectedIds = blocksIn(placedList(editor, [box.top, box.bottom]), box);
    if (!isSameList(selectedIds, list.state.selectedIds)) list.set({ selectedIds });
  };
  const look = () => {
    frame = requestAnimationFrame(look);
    const hasScrolled = scrollAtEdge(area, point.y);
    if (hasScrolled || hasMoved) update();
    hasMoved = false;
  };

  const controller = new AbortController();
  const stop = () => {
    cancelAnimationFrame(frame);
    controller.abort();
    frameElement.hidden = true;
    editor.classList.remove("selecting-blocks");
    if (isActive && editor.hasPointerCapture(press.pointerId)) editor.releasePointerCapture(press.pointerId);
    isActive = false;
  };
  const listen = (
    type: "pointermove" | "pointerup" | "pointercancel",
    handle: (event: PointerEvent) => void,
  ) => window.addEventListener(type, handle, { capture: true, signal: controller.signal });

  listen("pointermove", (event) => {
    if (event.pointerId !== press.pointerId) return;
    // A control took the press for itself, as the border between two columns does.
    if (press.defaultPrevented) {
      stop();
      return;
    }
    point = { x: event.clientX, y: event.clientY };
    hasMoved = true;
    if (!isActive) {
      if (Math.hypot(point.x - press.clientX, point.y - press.clientY) < threshold) return;
      isActive = true;
      editor.setPointerCapture(press.pointerId);
      editor.classList.add("selecting-blocks");
      // From here on keys are for the selection, and no caret blinks in a text.
      editor.focus({ preventScroll: true });
      frameElement.hidden = false;
      frame = requestAnimationFrame(look);
    }
    event.preventDefault();
    document.getSelection()?.removeAllRanges();
  });
  listen("pointerup", () => {
    if (isActive) {
      update();
      swallowClick();
    }
    stop();
  });
  listen("pointercancel", () => {
    stop();
    list.fx.clearSelection();
  });
  return stop;
}
