import type { FocusLevel } from "./zenSettings.ts";

const headings = ["heading1", "heading2", "heading3"];
const isHeading = (type: string | undefined) => type !== undefined && headings.includes(type);

/**
 * Which of a page's blocks are lit while somebody writes in the one at `index`: the first and the one behind
 * the last. A section reaches from its heading to the next.
 */
export function focusLitRange(
  types: readonly string[],
  index: number,
  level: FocusLevel,
): readonly [start: number, end: number] {
  if (level === "off") return [0, types.length];
  if (level === "paragraph") return [index, index + 1];
  let start = index;
  while (start > 0 && !isHeading(types[start])) start--;
  let end = index + 1;
  while (end < types.length && !isHeading(types[end])) end++;
  return [start, end];
}
