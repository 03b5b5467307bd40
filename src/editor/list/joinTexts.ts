import { joinMarkedText } from "../../model/text/markedText.ts";

const endsWithMarker = /[$`*+=~_}]$/;
const beginsWithMarker = /^[$`*+=~_{]/;

/** Joins two stored texts; marks that meet at the seam become one. The caret stands at the seam. */
export function joinTexts(first: string, second: string): { text: string; caret: number } {
  if (endsWithMarker.test(first) && beginsWithMarker.test(second)) return joinMarkedText(first, second);
  return { text: first + second, caret: first.length };
}
