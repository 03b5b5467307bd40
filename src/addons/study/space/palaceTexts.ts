/**
 * Words for counts, singular only at 1: 0 gives "0 spots".
 */
export const countedSpots = (count: number): string => (count === 1 ? "1 spot" : `${count} spots`);

export const placedCards = (count: number): string =>
  count === 1 ? "1 card placed" : `${count} cards placed`;
