import { type RefObject, useLayoutEffect } from "react";
import { activeViewIdOf, listViews } from "../../model/blocks/savedViews.ts";
import type { DatabaseBlock } from "../../model/records.ts";

/** What every view has, whatever its layout. */
const tools = [".database-search", ".layout-switch", ".filter-button", ".new-row-buttons"];
/** What only some views bring. */
const groupRoom = 130;
const sortRoom = 110;
const gap = 14;
const tabGap = 6;

const widthOf = (element: Element | null | undefined) => element?.getBoundingClientRect().width ?? 0;

/**
 * Sets the tools of a database beside the names of its views: whole, or compact where there is less room. That is the
 * same for all of its views, so that nothing moves when another one is chosen. Names without room scroll, but for the
 * one that is shown. Under a finger the style sheet alone decides.
 */
export function useToolsPlace(toolbar: RefObject<HTMLElement | null>, block: DatabaseBlock): void {
  const views = listViews(block);
  const hasGroups = views.some(({ view }) => view === "board");
  const hasSort = views.some(({ sort }) => sort !== undefined);
  const names = views.map(({ id, name }) => `${id} ${name}`).join("\n");
  const activeId = activeViewIdOf(block);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other names are other tabs
  useLayoutEffect(() => {
    const element = toolbar.current?.parentElement;
    if (!element || !matchMedia("(hover: hover)").matches) return;
    const tabs = [...element.querySelectorAll(".database-tab, .database-tabs > .icon-button")];
    const needed = () => {
      const own = tools.reduce(
        (sum, tool) => sum + widthOf(element.querySelector(tool)) + gap / tools.length,
        0,
      );
      return own + (hasGroups ? groupRoom : 0) + (hasSort ? sortRoom : 0);
    };
    const widths = () => [element, ...tabs].map(widthOf);
    /** How wide all was when the tools were placed last: observers begin with a call that brings no news. */
    let placed = "";
    const place = () => {
      if (widths().join() === placed) return;
      element.dataset.tools = "full";
      const [all = 0, ...names] = widths();
      const room = all - names.reduce((sum, width) => sum + width + tabGap, gap);
      if (room < needed()) element.dataset.tools = "compact";
      const shown = element.querySelector(".database-tab[data-active]");
      const name = shown?.querySelector('[role="tab"] > span');
      const cut = name ? name.scrollWidth - name.clientWidth : 0;
      element.style.setProperty("--shown-view", `${Math.ceil(widthOf(shown) + cut)}px`);
      placed = widths().join();
    };
    place();
    // What observers change themselves, other observers would miss.
    const sizes = new ResizeObserver(() => requestAnimationFrame(place));
    for (const part of [element, ...tabs]) sizes.observe(part);
    return () => sizes.disconnect();
  }, [toolbar, names, activeId, hasGroups, hasSort]);
}
