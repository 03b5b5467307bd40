import { setTimeout } from "node:timers/promises";
import type { ServerContext } from "./context.ts";

/** Milliseconds of deleting in one transaction. */
const longestStep = 5;
/** How much longer the pauses are than the work, which a busy disk makes long. */
const pauseFactor = 4;

/**
 * Deletes the rows of a table that meet a condition, however many they are: a few milliseconds at a time, so
 * that nobody waits. Table and condition come from code, never from outside.
 */
export async function deleteInTurns(
  { db, jobs }: ServerContext,
  table: string,
  condition: string,
  ...values: (string | number)[]
): Promise<void> {
  const deleteOne = db.prepare(
    `DELETE FROM ${table} WHERE rowid = (SELECT rowid FROM ${table} WHERE ${condition} LIMIT 1)`,
  );
  for (let isMore = true; isMore && !jobs.isStopping; ) {
    const start = performance.now();
    db.transaction(() => {
      while (isMore && performance.now() - start < longestStep) isMore = deleteOne.run(...values).changes > 0;
    })();
    await setTimeout(pauseFactor * (performance.now() - start));
  }
}
