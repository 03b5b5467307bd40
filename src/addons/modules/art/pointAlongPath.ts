/**
 * Finds the point at a given share of a path of straight lines, walking it line by line until the
 * distance is used up.
 */
export type Point = readonly [x: number, y: number];

/** The point that a share of a path leads to, by its length. */
export function pointAlongPath(points: readonly Point[], share: number): Point {
  const steps = points.slice(1).map((to, index) => {
    const from = points[index] ?? to;
    return { from, to, length: Math.hypot(to[0] - from[0], to[1] - from[1]) };
  });
  let left = Math.min(1, Math.max(0, share)) * steps.reduce((sum, { length }) => sum + length, 0);
  for (const { from, to, length } of steps) {
    if (left <= length) {
      // Two equal points in a row would otherwise divide 0 by 0.
      const part = length === 0 ? 0 : left / length;
      return [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part];
    }
    left -= length;
  }
  // Reached when rounding leaves a rest, or with fewer than two points.
  return points.at(-1) ?? [0, 0];
}
