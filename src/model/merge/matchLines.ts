type Line = readonly string[];

/** Whether two lines have the same cells, or all of those of the shorter one. */
export function isUnchanged(a: Line, b: Line): boolean {
  if (a.length === b.length) return a.every((cell, index) => cell === b[index]);
  const [shorter, longer] = a.length < b.length ? [a, b] : [b, a];
  let found = 0;
  for (const cell of longer) if (cell === shorter[found]) found++;
  return found === shorter.length;
}

/**
 * Finds the rows or columns of a table again in a later version of it: for each its place there, or -1. While
 * there are as many, the same place is the same line. Otherwise unchanged lines are matched first, of equal
 * matches those that shift least, and the rest by their place between them.
 */
export function matchLines(before: readonly Line[], after: readonly Line[]): Int32Array {
  if (before.length === after.length) return Int32Array.from(before.keys());
  const places = new Int32Array(before.length).fill(-1);
  const shorter = Math.min(before.length, after.length);
  // Equal lines at the beginning do not shift at all.
  let start = 0;
  while (start < shorter && isUnchanged(before[start] as Line, after[start] as Line)) {
    places[start] = start;
    start++;
  }
  const [rest, others] = [before.slice(start), after.slice(start)];
  const found = rest.length * others.length > mostPairs ? matchEnds(rest, others) : matchBest(rest, others);
  for (const [index, place] of found.entries()) if (place !== -1) places[start + index] = start + place;
  return places;
}

/** Beyond so many pairs only the equal lines at the end are looked for. */
const mostPairs = 250_000;

function matchEnds(before: readonly Line[], after: readonly Line[]): Int32Array {
  const shorter = Math.min(before.length, after.length);
  let equal = 0;
  while (equal < shorter && isUnchanged(before.at(-1 - equal) as Line, after.at(-1 - equal) as Line)) equal++;
  const shift = after.length - before.length;
  return Int32Array.from(before, (_line, index) => {
    if (index >= before.length - equal) return index + shift;
    return index < after.length - equal ? index : -1;
  });
}

const mostAlike = 20;

/** How many cells of a line may have been written on in the other one. */
function likeness(a: Line, b: Line): number {
  let alike = 0;
  for (const [index, cell] of a.entries()) {
    const other = b[index];
    if (cell && other && (other.includes(cell) || cell.includes(other))) alike++;
  }
  return Math.min(alike, mostAlike);
}

/**
 * Weighs all ways to match the lines in their order. Empty lines look alike wherever they stand: they count
 * as little more than any two lines in the same place.
 */
function matchBest(before: readonly Line[], after: readonly Line[]): Int32Array {
  const [height, width] = [before.length, after.length];
  const shorter = Math.min(height, width) + 1;
  const shiftWeight = shorter * shorter * (mostAlike + 2);
  const unchangedWeight = shiftWeight * (height * width + 1);
  const weigh = (row: number, column: number) => {
    const [a, b] = [before[row] as Line, after[column] as Line];
    const shift = Math.abs(row - column);
    if (!isUnchanged(a, b)) return 1 + likeness(a, b) * shorter;
    return a.some(Boolean) ? unchangedWeight - shift * shiftWeight : 1.5 - shift / (4 * (height + width));
  };
  const weights = new Float64Array(height * width);
  /** The best that can be had from each pair of places on. */
  const best = new Float64Array((height + 1) * (width + 1));
  const bestAt = (row: number, column: number) => best[row * (width + 1) + column] as number;
  const withMatch = (row: number, column: number) =>
    (weights[row * width + column] as number) + bestAt(row + 1, column + 1);
  for (let row = height - 1; row >= 0; row--) {
    for (let column = width - 1; column >= 0; column--) {
      weights[row * width + column] = weigh(row, column);
      best[row * (width + 1) + column] = Math.max(
        withMatch(row, column),
        bestAt(row + 1, column),
        bestAt(row, column + 1),
      );
    }
  }
  const places = new Int32Array(height).fill(-1);
  for (let row = 0, column = 0; row < height && column < width; ) {
    const value = bestAt(row, column);
    if (value === withMatch(row, column)) places[row++] = column++;
    else if (value === bestAt(row + 1, column)) row++;
    else column++;
  }
  return places;
}
