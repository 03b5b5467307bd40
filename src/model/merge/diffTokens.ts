/** A stretch of one list that another list replaced by a stretch of its own; either may be empty. */
export interface Hunk {
  start: number;
  end: number;
  from: number;
  to: number;
}

/** Beyond so many differences the lists count as different from the first to the last. */
const mostDifferences = 1000;

type Tokens = readonly string[];

/** What turns list `a` into list `b`, from front to back, in as few steps as possible. */
export function diffTokens(a: Tokens, b: Tokens): Hunk[] {
  let start = 0;
  const shorter = Math.min(a.length, b.length);
  while (start < shorter && a[start] === b[start]) start++;
  let [end, to] = [a.length, b.length];
  while (end > start && to > start && a[end - 1] === b[to - 1]) {
    end--;
    to--;
  }
  if (end === start && to === start) return [];
  const middle: Hunk = { start, end, from: start, to };
  const hunks = end === start || to === start ? [middle] : searchMiddle(a, b, middle);
  return slideHunks(a, b, hunks);
}

/**
 * Walks both lists at once, with ever more differences, and keeps for each diagonal how far it got: the time
 * grows with the length times the differences, and the memory with the differences alone.
 */
function searchMiddle(a: Tokens, b: Tokens, middle: Hunk): Hunk[] {
  const { start, from } = middle;
  const [lengthA, lengthB] = [middle.end - start, middle.to - from];
  const most = Math.min(mostDifferences, lengthA + lengthB);
  const reached = new Int32Array(2 * most + 3);
  const center = most + 1;
  const steps: Int32Array[] = [];
  for (let count = 0; count <= most; count++) {
    steps.push(reached.slice(center - count - 1, center + count + 2));
    for (let diagonal = -count; diagonal <= count; diagonal += 2) {
      let x = nextStart(reached, center, diagonal, count);
      let y = x - diagonal;
      while (x < lengthA && y < lengthB && a[start + x] === b[from + y]) {
        x++;
        y++;
      }
      reached[center + diagonal] = x;
      if (x >= lengthA && y >= lengthB) return readSteps(steps, middle);
    }
  }
  return [middle];
}

/** Whether the best way onto a diagonal is a token of `b`, rather than one of `a` left out. */
const takesFromB = (reached: Int32Array, center: number, diagonal: number, count: number) =>
  diagonal === -count ||
  (diagonal !== count &&
    (reached[center + diagonal - 1] as number) < (reached[center + diagonal + 1] as number));

function nextStart(reached: Int32Array, center: number, diagonal: number, count: number): number {
  return takesFromB(reached, center, diagonal, count)
    ? (reached[center + diagonal + 1] as number)
    : (reached[center + diagonal - 1] as number) + 1;
}

/** Goes the way back from the end of both lists. */
function readSteps(steps: readonly Int32Array[], { start, end, from, to }: Hunk): Hunk[] {
  const hunks: Hunk[] = [];
  let [x, y] = [end - start, to - from];
  for (let count = steps.length - 1; count > 0; count--) {
    const reached = steps[count] as Int32Array;
    const center = count + 1;
    const fromB = takesFromB(reached, center, x - y, count);
    const diagonal = x - y + (fromB ? 1 : -1);
    const beforeX = reached[center + diagonal] as number;
    const beforeY = beforeX - diagonal;
    const step = {
      start: start + beforeX,
      end: start + beforeX + (fromB ? 0 : 1),
      from: from + beforeY,
      to: from + beforeY + (fromB ? 1 : 0),
    };
    const next = hunks.at(-1);
    if (next && next.start === step.end && next.from === step.to) {
      next.start = step.start;
      next.from = step.from;
    } else hunks.push(step);
    [x, y] = [beforeX, beforeY];
  }
  return hunks.reverse();
}

/**
 * "a b" may have become "a x b" by " x" or by "x ". Every such stretch goes as far back as it can, so that
 * two diffs name the same place alike.
 */
function slideHunks(a: Tokens, b: Tokens, hunks: readonly Hunk[]): Hunk[] {
  const result: Hunk[] = [];
  for (let index = hunks.length - 1; index >= 0; index--) {
    const hunk = { ...(hunks[index] as Hunk) };
    const next = result.at(-1);
    const limit = next?.start ?? a.length;
    const canSlide = () =>
      hunk.end < limit &&
      (hunk.start === hunk.end
        ? b[hunk.from] === b[hunk.to]
        : hunk.from === hunk.to && a[hunk.start] === a[hunk.end]);
    while (canSlide()) {
      hunk.start++;
      hunk.end++;
      hunk.from++;
      hunk.to++;
    }
    if (next && hunk.end === next.start) {
      next.start = hunk.start;
      next.from = hunk.from;
    } else result.push(hunk);
  }
  return result.reverse();
}

export const isBlank = (token: string | undefined) => token === " " || token?.trim() === "";

/**
 * The same for the tokens of texts: only words are looked for again, and blanks belong to the words around
 * them. Words that were replaced one by one are changes of their own; a stretch written anew is one.
 */
export function diffWords(a: Tokens, b: Tokens): Hunk[] {
  const placesOf = (tokens: Tokens) => Array.from(tokens.keys()).filter((place) => !isBlank(tokens[place]));
  const [inA, inB] = [placesOf(a), placesOf(b)];
  const wordsOf = (tokens: Tokens, places: number[]) => places.map((place) => tokens[place] as string);
  const shared = placesAfter(inA.length, diffTokens(wordsOf(a, inA), wordsOf(b, inB)));

  const hunks: Hunk[] = [];
  let [start, from] = [0, 0];
  const close = (end: number, to: number) =>
    hunks.push(...splitPairs(a, b, trimHunk(a, b, { start, end, from, to })));
  shared.forEach((place, index) => {
    if (place === -1) return;
    const [end, to] = [inA[index] as number, inB[place] as number];
    close(end, to);
    [start, from] = [end + 1, to + 1];
  });
  close(a.length, b.length);
  return hunks;
}

/** Leaves out what both lists have at the beginning and the end of a hunk. */
function trimHunk(a: Tokens, b: Tokens, { start, end, from, to }: Hunk): Hunk {
  while (start < end && from < to && a[start] === b[from]) {
    start++;
    from++;
  }
  while (start < end && from < to && a[end - 1] === b[to - 1]) {
    end--;
    to--;
  }
  return { start, end, from, to };
}

function splitPairs(a: Tokens, b: Tokens, hunk: Hunk): Hunk[] {
  const { start, end, from, to } = hunk;
  if (start === end && from === to) return [];
  const pairs: Hunk[] = [];
  if (end - start !== to - from) return [hunk];
  for (let index = start, other = from; index < end; index++, other++) {
    if (isBlank(a[index]) || isBlank(b[other])) {
      if (a[index] !== b[other]) return [hunk];
    } else pairs.push({ start: index, end: index + 1, from: other, to: other + 1 });
  }
  return pairs;
}

/** For each token of the first list its place in the second, or -1 when it is gone. */
export function placesAfter(length: number, hunks: readonly Hunk[]): Int32Array {
  const places = new Int32Array(length).fill(-1);
  let [at, place] = [0, 0];
  for (const hunk of [...hunks, { start: length, end: length, from: 0, to: 0 }]) {
    while (at < hunk.start) places[at++] = place++;
    at = hunk.end;
    place = hunk.to;
  }
  return places;
}
