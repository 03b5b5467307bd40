import { joinMarkedText } from "../../model/text/markedText.ts";

const endsWithMarker = /[$`*+=~_}]$/;
const beginsWithMarker = /^[$`*+=~_{]/;

/**
 * Joins two stored texts: marks that meet at the seam become one, and none is torn by the letters that it
 * meets. The caret stands at the seam.
 */
export function joinTexts(first: string, second: string): { text: string; caret: number } {
  const text = first + second;
  if (endsWithMarker.test(first) || beginsWithMarker.test(second)) {
    const joined = joinMarkedText(first, second);
    if (joined.text !== text) return joined;
  }
  return { text, caret: first.length };
}
