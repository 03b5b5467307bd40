import { setImmediate } from "node:timers/promises";

/** Milliseconds that long work holds the process before others have their turn. */
const longestTurn = 8;

/**
 * Does work that would hold everybody up in one go: it pauses often (`yield`), and every few milliseconds
 * other requests come in between.
 */
export async function inTurns<Result>(work: Iterator<unknown, Result>): Promise<Result> {
  for (let start = performance.now(); ; ) {
    const step = work.next();
    if (step.done) return step.value;
    if (performance.now() - start < longestTurn) continue;
    await setImmediate();
    start = performance.now();
  }
}

/** Does such work in one go, where nobody else waits. */
export function atOnce<Result>(work: Iterator<unknown, Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}
