import { type RefObject, useEffect, useRef } from "react";
import { scrollAreas } from "../views/useDragScroll.ts";

/** How far beyond the edges of the window rows are painted, in parts of its height. */
const margin = "50%";

/**
 * Marks the rows far above and below the window, which then are not painted: the browser puts together anew
 * whatever is painted with every letter on the page. The mark is set on the line itself, so that nothing is
 * drawn anew while the page scrolls.
 */
export function useFarRows(body: RefObject<HTMLTableSectionElement | null>): void {
  const sight = useRef<IntersectionObserver>(null);
  useEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) target.toggleAttribute("data-far", !isIntersecting);
      },
      { root: body.current?.closest(scrollAreas), rootMargin: `${margin} 0px` },
    );
    sight.current = observer;
    return () => observer.disconnect();
  }, [body]);
  // Lines come and go with every drawing; those that are observed already stay as they are.
  useEffect(() => {
    for (const line of body.current?.rows ?? []) sight.current?.observe(line);
  });
}
