/** Milliseconds that long work holds the process before others have their turn. */
const longestTurn = 8;

/** Work that has had its turn and goes on later. */
const waiting: (() => void)[] = [];

/**
 * Requests come in before every turn, however much work is under way. Work that consists of many short pieces, none of
 * which pauses by itself, waits for one between them.
 */
export function nextTurn(): Promise<void> {
  return new Promise((goOn) => {
    waiting.push(goOn);
    if (waiting.length === 1) setImmediate(giveTurn);
  });
}

function giveTurn(): void {
  waiting[0]?.();
  waiting.shift();
  if (waiting.length > 0) setImmediate(giveTurn);
}

/**
 * Does work that would hold everybody up in one go: it pauses often (`yield`), and every few milliseconds
 * other requests come in between.
 */
export async function inTurns<Result>(work: Iterator<unknown, Result>): Promise<Result> {
  for (let start = performance.now(); ; ) {
    const step = work.next();
    if (step.done) return step.value;
    if (performance.now() - start < longestTurn) continue;
    await nextTurn();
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
