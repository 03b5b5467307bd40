import { type RefObject, useLayoutEffect } from "react";

/** Tells what lies on the page how wide it is: databases run wider than the text. */
export function usePageWidth(scrollRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = scrollRef.current;
    if (!element) return;
    const publish = () => element.style.setProperty("--page-width", `${element.clientWidth}px`);
    publish();
    const sizes = new ResizeObserver(publish);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [scrollRef]);
}
