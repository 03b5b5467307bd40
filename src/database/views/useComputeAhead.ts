import { useEffect, useEffectEvent } from "react";
import { computeAhead, type DatabaseCells } from "../engine/computing/databaseCells.ts";
import { sortAhead } from "../engine/views/shownRows.ts";

/** What is left of an idle moment when the next few rows are begun, in milliseconds. */
const leastTime = 4;

/**
 * Computes in idle moments what is not on the screen, so that the first search, filter or sort of thousands
 * of rows answers as fast as the next one. The property whose menu is open is about to be sorted by.
 */
export function useComputeAhead(cells: DatabaseCells, openColumnId: string | undefined): void {
  useEffect(() => {
    // Without idle moments it is computed when it is needed.
    if (typeof requestIdleCallback !== "function") return;
    const work = computeAhead(cells);
    const goOn = (moment: IdleDeadline) => {
      while (moment.timeRemaining() > leastTime) if (work.next().done) return;
      request = requestIdleCallback(goOn);
    };
    let request = requestIdleCallback(goOn);
    return () => cancelIdleCallback(request);
  }, [cells]);
  // Once for each menu: while a property is renamed in it, every letter makes other cells.
  const sort = useEffectEvent((columnId: string) => sortAhead(cells, columnId));
  useEffect(() => {
    if (openColumnId === undefined || typeof requestIdleCallback !== "function") return;
    const request = requestIdleCallback(() => sort(openColumnId));
    return () => cancelIdleCallback(request);
  }, [openColumnId]);
}
