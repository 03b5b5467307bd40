/** As exact as tiles are: two decimals. */
export const roundFigure = (value: number): number => Math.round(value * 100) / 100;
