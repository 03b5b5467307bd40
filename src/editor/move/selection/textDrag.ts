import { marks } from "../../../seams/blockMarks.ts";
import type { BlockList } from "../../blockList.ts";
import { placeAtPoint } from "../../text/caret.ts";
import { scrollAtEdge, scrollContainerOf } from "../edgeScroll.ts";
import { firstBelow, ownShellOf, placedList } from "../placedShells.ts";
import { selectBetween, spanOf } from "./blockSpan.ts";
import { swallowClick } from "./marquee.ts";

/**
 * A press in a text selects characters. Once the pointer leaves that block for another, it selects
 * whole blocks, and characters again when it comes back. The answer stops it.
 */
export function armTextDrag(list: BlockList, press: PointerEvent): () => void {
  const editor = list.element;
  const surface = press.target instanceof Element ? press.target.closest<HTMLElement>(marks.editable) : null;
  const shell = editor && surface && ownShellOf(editor, surface);
  const id = shell?.dataset.blockId;
  if (!editor || !shell || !id || surface instanceof HTMLTextAreaElement) return () => {};

  const area = scrollContainerOf(editor);
  const begun = placeAtPoint(press.clientX, press.clientY);
  const controller = new AbortController();
  let point = { x: press.clientX, y: press.clientY };
  let isActive = false;
  let frame = 0;

  const end = () => {
    cancelAnimationFrame(frame);
    editor.classList.remove("selecting-blocks");
    isActive = false;
  };
  const isBetween = (y: number, { top, bottom }: DOMRect) => y >= top && y <= bottom;
  const update = () => {
    const isHome = isBetween(point.y, shell.getBoundingClientRect());
    // What reaches out of a nested list is a matter of the list around it.
    const isElsewhere = !list.ownsDrag && !isBetween(point.y, editor.getBoundingClientRect());
    if (isHome || isElsewhere) {
      if (!isActive) return;
      end();
      list.fx.clearSelection();
      const here = placeAtPoint(point.x, point.y);
      if (!isHome || !begun || !here || !surface.contains(here[0])) return;
      surface.focus({ preventScroll: true });
      document.getSelection()?.setBaseAndExtent(...begun, ...here);
      return;
    }
    if (!isActive) {
      isActive = true;
      editor.classList.add("selecting-blocks");
      frame = requestAnimationFrame(look);
    }
    const placed = placedList(editor, [point.y, point.y]);
    const head = placed[firstBelow(placed, point.y)] ?? placed.at(-1);
    if (head) selectBetween(list, id, head.id);
    document.getSelection()?.removeAllRanges();
  };
  const look = () => {
    frame = requestAnimationFrame(look);
    if (scrollAtEdge(area, point.y)) update();
  };
  const stop = () => {
    end();
    controller.abort();
  };

  const listen = (
    type: "pointermove" | "pointerup" | "pointercancel",
    handle: (event: PointerEvent) => void,
  ) => window.addEventListener(type, handle, { capture: true, signal: controller.signal });
  listen("pointermove", (event) => {
    if (event.pointerId !== press.pointerId) return;
    point = { x: event.clientX, y: event.clientY };
    update();
  });
  listen("pointerup", () => {
    const hasSelected = isActive && spanOf(list);
    if (hasSelected) {
      swallowClick();
      // What the browser selected by itself goes, and keys are for the blocks.
      document.getSelection()?.removeAllRanges();
      editor.focus({ preventScroll: true });
    }
    stop();
  });
  // The browser takes over to drag selected text.
  listen("pointercancel", stop);
  return stop;
}

/** With Shift, a press selects all blocks from the one with the caret, or the selection, to its own. */
export function selectToPress(list: BlockList, press: PointerEvent): boolean {
  const editor = list.element;
  const { activeElement } = document;
  if (!editor || !activeElement || !(press.target instanceof Element)) return false;
  const anchor =
    spanOf(list)?.anchor ?? list.state.selectedIds[0] ?? ownShellOf(editor, activeElement)?.dataset.blockId;
  const head = ownShellOf(editor, press.target)?.dataset.blockId;
  if (!anchor || !head || (anchor === head && list.state.selectedIds.length === 0)) return false;
  window.addEventListener("mousedown", (event) => event.preventDefault(), { capture: true, once: true });
  selectBetween(list, anchor, head);
  window.addEventListener("pointerup", swallowClick, { capture: true, once: true });
  return true;
}
