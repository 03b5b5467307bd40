import { type RefObject, useEffect } from "react";

/** How much of its neighbours is in sight beside the shown tab, so that a mouse can go on to them. */
const peek = 28;

/** Scrolls the line of tabs, and nothing else, to the whole of one; with the last comes the button behind it. */
function showTab(tab: HTMLElement, line: HTMLElement): void {
  const frame = line.getBoundingClientRect();
  const next = tab.nextElementSibling;
  const parts = [tab, ...(next?.matches("button") ? [next] : [])].map((part) => part.getBoundingClientRect());
  const left = Math.min(...parts.map((part) => part.left));
  const right = Math.max(...parts.map((part) => part.right));
  const beside = Math.max(0, Math.min(peek, (frame.width - (right - left)) / 2));
  const before = left - beside - frame.left;
  const behind = right + beside - frame.right;
  line.scrollBy({ left: before < 0 ? before : Math.max(0, behind), behavior: "instant" });
}

/** Keeps the shown tab in sight, whatever room there is, and lets the wheel of a mouse lead to the others. */
export function useTabLine(activeTab: RefObject<HTMLElement | null>, activeId: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is another tab with another view
  useEffect(() => {
    const tab = activeTab.current;
    const line = tab?.parentElement;
    if (!tab || !line) return undefined;
    const scroll = (event: WheelEvent) => {
      const { deltaX, deltaY } = event;
      if (event.ctrlKey || event.shiftKey || Math.abs(deltaX) >= Math.abs(deltaY)) return;
      const before = line.scrollLeft;
      const isMirrored = getComputedStyle(line).direction === "rtl";
      line.scrollBy({ left: isMirrored ? -deltaY : deltaY, behavior: "instant" });
      // At its end the page scrolls on.
      if (line.scrollLeft !== before) event.preventDefault();
    };
    showTab(tab, line);
    const sizes = new ResizeObserver(() => showTab(tab, line));
    sizes.observe(line);
    line.addEventListener("wheel", scroll, { passive: false });
    return () => {
      sizes.disconnect();
      line.removeEventListener("wheel", scroll);
    };
  }, [activeId]);
}
