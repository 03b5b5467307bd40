import { joinMarkedText } from "../../model/text/markedText.ts";

const endsWithMarker = /[$`*+=~_}]$/;
const beginsWithMarker = /^[$`*+=~_{]/;

/** Joins two stored texts; marks that meet at the seam become one. The caret stands at the seam. */
export function joinTexts(first: string, second: string): { text: string; caret: number } {
  if (endsWithMarker.test(first) && beginsWithMarker.test(second)) return joinMarkedText(first, second);
  return { text: first + second, caret: first.length };
}

/** Where an offset has moved when a text became another one, told by what both begin and end with. */
export function carryOffset(before: string, after: string, offset: number): number {
  if (before === after) return offset;
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before.charCodeAt(start) === after.charCodeAt(start)) start++;
  if (offset <= start) return offset;
  let end = 0;
  while (
    end < shorter - start &&
    before.charCodeAt(before.length - 1 - end) === after.charCodeAt(after.length - 1 - end)
  ) {
    end++;
  }
  const fromEnd = before.length - offset;
  return fromEnd <= end ? after.length - fromEnd : after.length - end;
}
