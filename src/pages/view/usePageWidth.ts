import { type RefObject, useLayoutEffect } from "react";

/** The width that a page had last: the next one mostly has the same. */
let lastWidth = 0;

/** Tells what lies on the page how wide it is: databases run wider than the text. */
export function usePageWidth(scrollRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = scrollRef.current;
    if (!element) return;
    let shown = 0;
    const publish = (width: number) => {
      if (width === shown) return;
      shown = width;
      lastWidth = width;
      element.style.setProperty("--page-width", `${width}px`);
    };
    // Measured here, a long page would be laid out twice: the observer does it when it is laid out anyway.
    publish(lastWidth || element.clientWidth);
    const sizes = new ResizeObserver(() => publish(element.clientWidth));
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [scrollRef]);
}
