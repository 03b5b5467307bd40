import { useEffect, useRef } from "react";
import { returnFocus } from "../../ui/focus.ts";

/**
 * A page that takes the place of another may take away what had the focus. The page itself then gets it, so
 * that keys scroll it, the Tab key begins there, and screen readers say its title.
 */
export function useFocusOnNextPage(pageId: string): void {
  const shown = useRef(pageId);
  useEffect(() => {
    if (shown.current === pageId) return;
    shown.current = pageId;
    const timer = setTimeout(() => returnFocus(document.querySelector(".page-scroll")));
    return () => clearTimeout(timer);
  }, [pageId]);
}
