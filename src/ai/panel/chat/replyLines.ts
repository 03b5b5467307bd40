/** How a line of an answer is drawn. */
export type ReplyLine =
  | { kind: "gap" }
  | { kind: "heading" | "plain"; text: string }
  | { kind: "item"; mark: string; text: string };

export function lineOf(line: string): ReplyLine {
  const heading = /^#{1,6}\s+(.*)$/.exec(line);
  if (heading) return { kind: "heading", text: heading[1] ?? "" };
  // White space must follow the mark, so "-5 degrees" falls through to plain. Unlike a heading, an
  // item may be indented.
  const bullet = /^\s*[-*•]\s+(.*)$/.exec(line);
  if (bullet) return { kind: "item", mark: "•", text: bullet[1] ?? "" };
  // "3) tea" gives the mark "3." and the text "tea": a bracket is redrawn as a dot.
  const numbered = /^\s*(\d+)[.)]\s+(.*)$/.exec(line);
  if (numbered) return { kind: "item", mark: `${numbered[1]}.`, text: numbered[2] ?? "" };
  return line.trim() === "" ? { kind: "gap" } : { kind: "plain", text: line };
}
