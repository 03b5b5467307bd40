/** So many lines of one kind stand on a card. */
const mostLines = 6;

/** The first lines of a list, and how many more there are. Of a long list those that must be seen come first. */
export function capList<Line>(
  lines: readonly Line[],
  mustBeSeen: (line: Line) => boolean,
): { shown: readonly Line[]; more: number } {
  const more = Math.max(0, lines.length - mostLines);
  const sorted = more ? [...lines.filter(mustBeSeen), ...lines.filter((line) => !mustBeSeen(line))] : lines;
  return { shown: sorted.slice(0, mostLines), more };
}
