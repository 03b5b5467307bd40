/** So many lines of one kind stand on a card. */
const mostLines = 6;

/** The first lines of a list, and how many more there are. */
export const capList = <Line>(lines: readonly Line[]): { shown: readonly Line[]; more: number } => ({
  shown: lines.slice(0, mostLines),
  more: Math.max(0, lines.length - mostLines),
});
