/*
 * Tiles work out what they show one after another. As many as fit into a moment do so at once, so that a page
 * appears with them; the others follow as soon as whoever writes or scrolls has had their turn.
 */

/** In milliseconds; a frame has 16 of them. */
const longestMoment = 12;

const waiting = new Set<() => void>();
let spent = 0;
let isPlanned = false;

function run(work: () => void): void {
  const start = performance.now();
  work();
  spent += performance.now() - start;
}

function nextMoment(): void {
  isPlanned = false;
  spent = 0;
  for (const work of waiting) {
    if (spent >= longestMoment) break;
    waiting.delete(work);
    run(work);
  }
  if (spent > 0) planMoment();
}

/** A frame comes in between: what is there already is seen first. */
function planMoment(): void {
  if (!isPlanned) requestAnimationFrame(() => setTimeout(nextMoment));
  isPlanned = true;
}

/**
 * Does a tile's work now, or as soon as it is its turn; what may take long waits for the next frame. The answer calls
 * it off.
 */
export function takeTurn(work: () => void, isLong: boolean): () => void {
  if (!isLong && waiting.size === 0 && spent < longestMoment) run(work);
  else waiting.add(work);
  planMoment();
  return () => void waiting.delete(work);
}
