import { inlineColors } from "../colors.ts";
import { mentionChipPattern } from "../text/mentionChips.ts";

/** Where a line begins in a text that stands for several; the id of the line is in it. */
export const lineMark = (id: string): string => `\0${id}\0`;
export const lineMarkPattern = /\0([^\0]*)\0/;
export const hasLineMark = (text: string): boolean => text.includes("\0");

/** Scripts that write words without blanks between them: each of their characters stands for itself. */
const unspaced = String.raw`\u0E00-\u0EFF\u1000-\u109F\u1780-\u17FF\u3040-\u30FF\u3400-\u9FFF\uF900-\uFAFF\u{20000}-\u{3FFFF}`;
const wordChars = String.raw`(?:(?![${unspaced}])[\p{L}\p{N}\p{M}])+`;
const pieces = [
  lineMarkPattern.source,
  mentionChipPattern.source,
  // The end of a link with its target, and the markers of marks.
  String.raw`\]\((?:https?:\/\/|mailto:|tel:)[^\s()]*(?:\([^\s()]*\)[^\s()]*)*\)`,
  String.raw`\{(?:${inlineColors.join("|")})(?:-bg)?\}`,
  String.raw`\*\*|\+\+|==|~~|\$\$`,
  // Words, with underscores and apostrophes inside them.
  `${wordChars}(?:['’_]${wordChars})*`,
  // Whole characters, also those that several make together.
  String.raw`\p{RI}\p{RI}`,
  String.raw`[^\p{M}\p{EMod}\u200D\uFE0F][\p{M}\p{EMod}\uFE0F]*(?:\u200D\p{ExtPict}[\p{M}\p{EMod}\uFE0F]*)*`,
  ".",
];
const tokenPattern = new RegExp(pieces.join("|"), "gsu");

/** Cuts a text into words, mentions, markers and single characters; joined, they give the text again. */
export function textTokens(text: string): string[] {
  return text.match(tokenPattern) ?? [];
}

const endsInWord = new RegExp(String.raw`(?![${unspaced}])[\p{L}\p{N}\p{M}]$`, "u");
const beginsWithWord = new RegExp(String.raw`^(?![${unspaced}])[\p{L}\p{N}\p{M}]`, "u");

/** Whether two texts would make one word of two. */
export function runTogether(first: string, second: string): boolean {
  return beginsWithWord.test(second) && endsInWord.test(first.slice(-2));
}

export const isWord = (token: string): boolean => beginsWithWord.test(token);
