import { type RefObject, useEffect } from "react";
import { marks } from "../../seams/blockMarks.ts";
import { coverFoot, freeHeight } from "../../ui/coveredFoot.ts";

/** Between the line being written and what stands below it. */
const distance = 12;

/** Scrolls the line with the caret out from behind the tools. */
function showWrittenLine(): void {
  const text = document.activeElement;
  const selection = getSelection();
  // Browsers do not tell where the caret of a field is, and follow it themselves.
  if (!selection?.rangeCount || !text?.matches(`${marks.editable}:not(textarea)`)) return;
  const line = [...selection.getRangeAt(0).getClientRects()].at(-1) ?? text.getBoundingClientRect();
  const hidden = line.bottom + distance - freeHeight();
  const scroller = text.closest(".page-scroll, .row-peek-scroll");
  if (hidden > 0) scroller?.scrollBy({ top: hidden / (scroller.currentCSSZoom ?? 1), behavior: "instant" });
}

/**
 * The tools cover what a phone takes for the visible end of the page: it keeps the caret above its keyboard, and
 * no higher.
 */
export function useWritingInSight(tools: RefObject<HTMLElement | null>, keyboard: number): void {
  useEffect(() => {
    const element = tools.current;
    if (!element) return;
    let frame = 0;
    const follow = () => {
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        showWrittenLine();
      });
    };
    const size = new ResizeObserver(() => {
      coverFoot(element.offsetHeight + keyboard);
      follow();
    });
    size.observe(element);
    document.addEventListener("selectionchange", follow);
    return () => {
      cancelAnimationFrame(frame);
      size.disconnect();
      document.removeEventListener("selectionchange", follow);
      coverFoot(0);
    };
  }, [tools, keyboard]);
}
