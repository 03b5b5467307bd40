import { ApiError } from "./apiError.ts";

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
 * other requests come in between. It ends as soon as nobody waits for it any more (`isGone`).
 */
export async function inTurns<Result>(
  work: Iterator<unknown, Result>,
  isGone?: () => boolean,
): Promise<Result> {
  for (;;) {
    if (isGone?.()) throw new ApiError("slow_down");
    const start = performance.now();
    do {
      const step = work.next();
      if (step.done) return step.value;
    } while (performance.now() - start < longestTurn);
    await nextTurn();
  }
}

/** Does such work in one go, where nobody else waits. */
export function atOnce<Result>(work: Iterator<unknown, Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

/** So many items are sorted in one go. */
const shortList = 1000;

/** Sorts as lists do, for `inTurns`: items that compare equal keep their order. */
export function* sortInSteps<Item>(
  items: readonly Item[],
  compare: (left: Item, right: Item) => number,
): Generator<undefined, Item[]> {
  if (items.length <= shortList) return [...items].sort(compare);
  const middle = items.length >> 1;
  const left = yield* sortInSteps(items.slice(0, middle), compare);
  const right = yield* sortInSteps(items.slice(middle), compare);
  const sorted: Item[] = [];
  let [l, r] = [0, 0];
  while (l < left.length || r < right.length) {
    if (sorted.length % shortList === 0) yield;
    const isLeft = r === right.length || (l < left.length && compare(left[l] as Item, right[r] as Item) <= 0);
    sorted.push((isLeft ? left[l++] : right[r++]) as Item);
  }
  return sorted;
}
