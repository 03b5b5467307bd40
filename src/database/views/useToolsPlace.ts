import { type RefObject, useLayoutEffect } from "react";
import { listViews } from "../../model/blocks/savedViews.ts";
import type { DatabaseBlock } from "../../model/records.ts";

/** What every view has, whatever its layout. */
const tools = [".database-search", ".layout-switch", ".filter-button", ".new-row-buttons"];
/** What only some views bring, in its full width and beside compact tools. */
const groupRoom = { full: 130, compact: 70 };
const sortRoom = 110;
const gap = 14;
const tabGap = 6;

const widthOf = (element: Element | null | undefined) => element?.getBoundingClientRect().width ?? 0;

/**
 * Sets the tools of a database beside the names of its views: whole, compact where there is less room, and on a
 * line of their own where many names need all of it. That is the same for all of its views, so that nothing below
 * moves when another one is chosen. Under a finger the style sheet alone decides.
 */
export function useToolsPlace(toolbar: RefObject<HTMLElement | null>, block: DatabaseBlock): void {
  const views = listViews(block);
  const hasGroups = views.some(({ view }) => view === "board");
  const hasSort = views.some(({ sort }) => sort !== undefined);
  const names = views.map(({ id, name }) => `${id} ${name}`).join("\n");

  // biome-ignore lint/correctness/useExhaustiveDependencies: other names are other tabs
  useLayoutEffect(() => {
    const element = toolbar.current?.parentElement;
    if (!element || !matchMedia("(hover: hover)").matches) return;
    const tabs = [...element.querySelectorAll(".database-tab, .database-tabs > .icon-button")];
    const needed = (place: "full" | "compact") => {
      element.dataset.tools = place;
      const own = tools.reduce(
        (sum, tool) => sum + widthOf(element.querySelector(tool)) + gap / tools.length,
        0,
      );
      return own + (hasGroups ? groupRoom[place] : 0) + (hasSort ? sortRoom : 0);
    };
    /** For which widths the tools were placed last: observers begin with a call that brings no news. */
    let placedFor = "";
    const place = () => {
      const widths = [element, ...tabs].map(widthOf);
      if (widths.join() === placedFor) return;
      placedFor = widths.join();
      const [all = 0, ...names] = widths;
      const room = all - names.reduce((sum, width) => sum + width + tabGap, gap);
      if (room >= needed("full")) return;
      // Beside an open row one line is worth more than all names.
      if (room < needed("compact") && all > 560) element.dataset.tools = "below";
    };
    place();
    // What observers change themselves, other observers would miss.
    const sizes = new ResizeObserver(() => requestAnimationFrame(place));
    for (const part of [element, ...tabs]) sizes.observe(part);
    return () => sizes.disconnect();
  }, [toolbar, names, hasGroups, hasSort]);
}
