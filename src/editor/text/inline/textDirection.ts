import { plainInlineText } from "../../../model/text/inlineMarks.ts";
import { splitMentionChips } from "../../../model/text/mentionChips.ts";

const rtlLetter = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** The direction of the first letter in a plain text; undefined without letters. */
export function letterDirection(text: string): "ltr" | "rtl" | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (!letter) return undefined;
  return rtlLetter.test(letter) ? "rtl" : "ltr";
}

/**
 * The direction that browsers find for a text by itself: that of its first letter, mentions left out.
 * Undefined without letters, when the text goes with what surrounds it.
 */
export function textDirection(content: string): "ltr" | "rtl" | undefined {
  for (const run of splitMentionChips(content)) {
    const direction = run.chip ? undefined : letterDirection(plainInlineText(run.text));
    if (direction) return direction;
  }
  return undefined;
}
