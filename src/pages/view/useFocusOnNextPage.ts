import { useEffect } from "react";
import { returnFocus } from "../../ui/focus.ts";

/** Lives on when another workspace opens. */
let shownPageId = "";

/**
 * A page that takes the place of another may take away what had the focus. The page itself then gets it, so
 * that keys scroll it, the Tab key begins there, and screen readers say its title.
 */
export function useFocusOnNextPage(pageId: string): void {
  useEffect(() => {
    const isFirst = shownPageId === "";
    if (shownPageId === pageId) return;
    shownPageId = pageId;
    if (isFirst) return;
    const timer = setTimeout(() => returnFocus(document.querySelector(".page-scroll")));
    return () => clearTimeout(timer);
  }, [pageId]);
}
