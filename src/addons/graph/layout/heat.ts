/*
 * How much the nodes of a layout still move: from 1, where all find their places, down to where they rest.
 */

export const restingHeat = 0.002;

/** From here on a layout looks as it will in the end. */
export const unfoldedHeat = 0.03;

/** Of more nodes than this a step takes long: they are laid out in fewer, and small changes move them less. */
export const isLarge = (count: number): boolean => count > 1000;

/** How much a graph moves when it is shown, by how many of its nodes have no place yet. */
export function startingHeat(count: number, newcomers: number, isFirst: boolean): number {
  // A stored layout opens as it was.
  if (isFirst && newcomers === 0) return 0;
  if (isFirst && newcomers > count / 2) return 1;
  return isLarge(count) && newcomers < count / 10 ? 0.05 : 0.35;
}
