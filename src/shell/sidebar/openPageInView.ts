import { type RefObject, useEffect, useRef } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import { ancestorsOf } from "../../model/pageTree.ts";

function isInView(entry: Element, list: Element): boolean {
  const [inner, outer] = [entry.getBoundingClientRect(), list.getBoundingClientRect()];
  return inner.top >= outer.top && inner.bottom <= outer.bottom;
}

/**
 * Scrolls the sidebar to the page that was opened, or to the one in which it lies folded away. Once for
 * each page: from then on people scroll as they like.
 */
export function useOpenPageInView(
  listRef: RefObject<HTMLElement | null>,
  pageId: string,
  pages: PageMap,
): void {
  const shownId = useRef("");
  useEffect(() => {
    const list = listRef.current;
    if (!list || shownId.current === pageId || !pages[pageId]) return;
    shownId.current = pageId;
    const favorite = list.querySelector('[aria-current="page"]');
    if (favorite && isInView(favorite, list)) return;
    const path = [pageId, ...ancestorsOf(pages, pageId).map(({ id }) => id)];
    const rows = path.map((id) => list.querySelector(`[data-page-id="${CSS.escape(id)}"]`));
    rows.find((row) => row !== null)?.scrollIntoView({ block: "nearest" });
  }, [listRef, pageId, pages]);
}
