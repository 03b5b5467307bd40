import type { SlashState } from "../blockList.ts";

const wholeText = /^\/([^/\n]{0,40})$/;
const endOfText = /(?:^|\s)\/([^\s/]{0,24})$/;

/** What stands after a "/" that opens the menu, and where the "/" is; null when none does. */
export function readSlashQuery(text: string): { query: string; at: number } | null {
  const query = (wholeText.exec(text) ?? endOfText.exec(text))?.[1];
  return query === undefined ? null : { query, at: text.length - query.length - 1 };
}

/** The texts around a slash query as one; a text that ends there loses its trailing white space. */
function joinAroundSlash(before: string, after: string): string {
  return after ? before + after : before.trimEnd();
}

/** A text without the "/" and its query, and where they stood. The text may have changed meanwhile. */
export function cutSlashQuery(
  text: string,
  slash: Pick<SlashState, "query" | "at">,
  keepSpace: boolean,
): { text: string; at: number } {
  const typed = `/${slash.query}`;
  const at = text.startsWith(typed, slash.at) ? slash.at : text.lastIndexOf(typed);
  if (at === -1) return { text, at: text.length };
  const before = text.slice(0, at);
  const after = text.slice(at + typed.length);
  const rest = keepSpace ? before + after : joinAroundSlash(before, after);
  return { text: rest, at: Math.min(at, rest.length) };
}

/** Where a "///" that opens the gallery begins: at the end of the text, at its start or after a space. */
export function layoutTriggerIndex(text: string): number | null {
  const at = text.length - 3;
  return /(?:^|\s)\/\/\/$/.test(text) ? at : null;
}
