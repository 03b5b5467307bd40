import { plainInlineText } from "./inlineMarks.ts";
import { splitMentionChips } from "./mentionChips.ts";

export type Direction = "ltr" | "rtl";

const rtlLetter = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** The direction of the first letter in a plain text; undefined without letters. */
export function letterDirection(text: string): Direction | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (!letter) return undefined;
  return rtlLetter.test(letter) ? "rtl" : "ltr";
}

const writtenRuns = (content: string) =>
  splitMentionChips(content).flatMap((run) => (run.chip ? [] : [plainInlineText(run.text)]));

/**
 * The direction that browsers find for a text by itself: that of its first letter, mentions left out.
 * Undefined without letters, when the text goes with what surrounds it.
 */
export function textDirection(content: string): Direction | undefined {
  for (const text of writtenRuns(content)) {
    const direction = letterDirection(text);
    if (direction) return direction;
  }
  return undefined;
}

/**
 * The direction of a text with words in both: that of more words, and at a tie from right to left. Such a text
 * may well begin with the name of a product. Undefined for all others, which browsers find the way of.
 */
export function mixedDirection(content: string): Direction | undefined {
  if (!rtlLetter.test(content)) return undefined;
  const words = writtenRuns(content).flatMap((text) => text.split(/\s+/).map(letterDirection));
  const [rtl, ltr] = (["rtl", "ltr"] as const).map((one) => words.filter((word) => word === one).length);
  if (!rtl || !ltr) return undefined;
  return rtl >= ltr ? "rtl" : "ltr";
}

/** Signs without a look that give a text its direction where it is found by the first letter. */
const directionSigns = { ltr: "\u200e", rtl: "\u200f" };

export function directionSign(content: string): string {
  const direction = mixedDirection(content);
  return direction && direction !== textDirection(content) ? directionSigns[direction] : "";
}
