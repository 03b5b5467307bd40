import { useEffect } from "react";
import { computeAhead, type DatabaseCells } from "../engine/computing/databaseCells.ts";

/** What is left of an idle moment when the next few rows are begun, in milliseconds. */
const leastTime = 4;

/**
 * Computes in idle moments what is not on the screen, so that the first search, filter or sort of thousands
 * of rows answers as fast as the next one.
 */
export function useComputeAhead(cells: DatabaseCells): void {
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
}
