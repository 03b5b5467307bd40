/**
 * A length measured on the screen, as it must be written into a style. They differ while the interface is
 * drawn larger or smaller.
 */
export const screenLength = (pixels: number): string => `calc(${pixels}px / var(--ui-scale, 1))`;
