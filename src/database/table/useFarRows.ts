import { type RefObject, useEffect, useRef } from "react";
import { scrollAreas } from "../views/useDragScroll.ts";

/** How far beyond the edges of the window rows are painted at rest, in parts of its height. */
const margin = "50%";
/** How long nothing has moved when the page counts as resting again, in milliseconds. */
const restTime = 1000;

/**
 * Marks the rows far above and below the window, which then are not painted: the browser puts together anew
 * whatever is painted with every letter on the page. Browsers scroll ahead of all scripts, so every row is
 * painted from the moment that something moves, or the pointer is at the scroll bar, until the page rests. The
 * marks are set on the lines themselves, so that nothing is drawn anew while the page scrolls.
 */
export function useFarRows(body: RefObject<HTMLTableSectionElement | null>): void {
  const sight = useRef<IntersectionObserver>(null);
  useEffect(() => {
    const area = body.current?.closest(scrollAreas);
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) target.toggleAttribute("data-far", !isIntersecting);
      },
      { root: area, rootMargin: `${margin} 0px` },
    );
    sight.current = observer;

    const watching = new AbortController();
    const options = { passive: true, signal: watching.signal };
    let resting: ReturnType<typeof setTimeout> | undefined;
    const paintAll = ({ target, currentTarget }: Event) => {
      if (target !== currentTarget) return;
      clearTimeout(resting);
      body.current?.toggleAttribute("data-scrolled", true);
      resting = setTimeout(() => body.current?.toggleAttribute("data-scrolled", false), restTime);
    };
    // What is pressed on a scroll bar is the area itself.
    for (const type of ["scroll", "pointermove", "pointerdown"]) {
      (area ?? document).addEventListener(type, paintAll, options);
    }
    return () => {
      observer.disconnect();
      watching.abort();
      clearTimeout(resting);
    };
  }, [body]);
  // Lines come and go with every drawing; those that are observed already stay as they are.
  useEffect(() => {
    for (const line of body.current?.rows ?? []) sight.current?.observe(line);
  });
}
