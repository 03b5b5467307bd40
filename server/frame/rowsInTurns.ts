import { setTimeout } from "node:timers/promises";
import type { ServerContext } from "./context.ts";

/** Milliseconds of changes in one transaction. */
const longestStep = 5;
/** How much longer the pauses are than the work, which a busy disk makes long. */
const pauseFactor = 4;

/**
 * Changes rows one by one until none is left (`changeOne` answers false then), however many they are: a few
 * milliseconds at a time, so that nobody waits. Answers whether it came to the end before the server stopped.
 */
export async function changeInTurns({ db, jobs }: ServerContext, changeOne: () => boolean): Promise<boolean> {
  for (let isMore = true; isMore; ) {
    if (jobs.isStopping) return false;
    const start = performance.now();
    db.transaction(() => {
      while (isMore && performance.now() - start < longestStep) isMore = changeOne();
    })();
    await setTimeout(pauseFactor * (performance.now() - start));
  }
  return true;
}

/** Deletes the rows of a table that meet a condition. Both come from code, never from outside. */
export function deleteInTurns(
  server: ServerContext,
  table: string,
  condition: string,
  ...values: (string | number)[]
): Promise<boolean> {
  const deleteOne = server.db.prepare(
    `DELETE FROM ${table} WHERE rowid = (SELECT rowid FROM ${table} WHERE ${condition} LIMIT 1)`,
  );
  return changeInTurns(server, () => deleteOne.run(...values).changes > 0);
}
