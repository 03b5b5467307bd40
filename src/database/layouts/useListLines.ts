import { type RefObject, useLayoutEffect } from "react";
import type { Column, ColumnType } from "../../model/records.ts";

/** How much room values take that say nothing without their end. */
const rooms: Partial<Record<ColumnType, number>> = {
  checkbox: 30,
  number: 60,
  formula: 60,
  rollup: 60,
  id: 50,
  date: 105,
  status: 95,
  select: 90,
};
/** What any other needs at least. */
const otherRoom = 75;
const titleRoom = 200;
const gap = 12;

/** The columns of a list: those of texts get narrower where there is too little room. */
export const listColumns = (properties: readonly Column[]): string =>
  properties.map(({ type }) => (rooms[type] ? "max-content" : "minmax(0, max-content)")).join(" ");

/**
 * Says where the values of a list stand: behind the titles, below them, or, where not even that gives each
 * property a column of its own, one after the other.
 */
export function useListLines(list: RefObject<HTMLElement | null>, properties: readonly Column[]): void {
  const needed = properties.reduce((sum, { type }) => sum + (rooms[type] ?? otherRoom) + gap, gap);
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const place = () => {
      const room = element.clientWidth;
      element.dataset.values = room >= needed + titleRoom ? "behind" : room >= needed ? "below" : "flowing";
    };
    place();
    // What observers change themselves, other observers would miss.
    const size = new ResizeObserver(() => requestAnimationFrame(place));
    size.observe(element);
    return () => size.disconnect();
  }, [list, needed]);
}
