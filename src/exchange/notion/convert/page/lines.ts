const fence = /^\s*```/;

/** The width of the blanks before a line; a tab is as wide as four. */
export function indentWidth(line: string): number {
  let width = 0;
  for (const char of line) {
    if (char === "\t") width += 4;
    else if (char === " ") width++;
    else break;
  }
  return width;
}

/** The line with blanks of up to that width taken from its start. */
export function cutIndent(line: string, width: number): string {
  let at = 0;
  for (let cut = 0; cut < width && (line[at] === " " || line[at] === "\t"); at++)
    cut += line[at] === "\t" ? 4 : 1;
  return line.slice(at);
}

export const isBlank = (line: string | undefined): boolean => line?.trim() === "";

/** Moves lines to the left until the leftmost of them stands at the margin. */
export function dedentLines(lines: readonly string[]): string[] {
  let width = Number.POSITIVE_INFINITY;
  for (const line of lines) if (!isBlank(line)) width = Math.min(width, indentWidth(line));
  return lines.map((line) => (isBlank(line) ? "" : cutIndent(line, width)));
}

const boxTags = /<\/?(?:aside|details)(?:\s[^<>]*)?>|<summary>|<\/summary>/gi;
const holdsBoxTag = /^\s*<\/?(?:aside|details|summary)\b|<\/(?:aside|details)>\s*$/i;

/**
 * The lines of a page with the tags of callouts and toggles on lines of their own, each summary on one:
 * whatever stands beside them on their line is content like any other.
 */
export function separateBoxes(lines: readonly string[]): string[] {
  let isCode = false;
  return lines.flatMap((line) => {
    if (fence.test(line)) isCode = !isCode;
    if (isCode || !holdsBoxTag.test(line)) return line;
    const indent = line.slice(0, line.length - line.trimStart().length);
    return line
      .replace(boxTags, (tag) =>
        /^<summary/i.test(tag) ? `\n${tag}` : /^<\/summary/i.test(tag) ? `${tag}\n` : `\n${tag}\n`,
      )
      .split("\n")
      .filter((part) => !isBlank(part))
      .map((part) => indent + part.trim());
  });
}

/**
 * The line at which each callout and toggle ends, by the line at which it begins. One that never ends is
 * left out, so that it does not swallow the rest of the page.
 */
export function boxEnds(lines: readonly string[]): Map<number, number> {
  const ends = new Map<number, number>();
  const open = { aside: [] as number[], details: [] as number[] };
  let isCode = false;
  for (const [index, line] of lines.entries()) {
    if (fence.test(line)) isCode = !isCode;
    const [, slash, name] = (!isCode && /^\s*<(\/?)(aside|details)\b/i.exec(line)) || [];
    if (name === undefined) continue;
    const starts = open[name.toLowerCase() as keyof typeof open];
    if (!slash) starts.push(index);
    else if (starts.length > 0) ends.set(starts.pop() as number, index);
  }
  return ends;
}
