/** So many lines of one kind stand on a card. */
const mostLines = 6;

/** The first lines of a list, and how many more there are. Of a long list all that must be seen comes first. */
export function capList<Line>(
  lines: readonly Line[],
  mustBeSeen: (line: Line) => boolean,
): { shown: readonly Line[]; more: number } {
  if (lines.length <= mostLines) return { shown: lines, more: 0 };
  const seen = lines.filter(mustBeSeen);
  const others = lines.filter((line) => !mustBeSeen(line));
  const shown = [...seen, ...others.slice(0, Math.max(0, mostLines - seen.length))];
  return { shown, more: lines.length - shown.length };
}
