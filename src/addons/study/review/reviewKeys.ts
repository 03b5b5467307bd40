import { keyLetter } from "../../../ui/shortcuts/keyCombos.ts";
import type { Grade } from "../schedule/scheduleCard.ts";

export type ReviewKey = Grade | "next" | "reveal" | "hook" | "note";

/**
 * What a key does in a review, on any keyboard: digits count by their place, letters by what they type, or by their
 * place where that is no Latin letter.
 */
export function reviewKey(event: Pick<KeyboardEvent, "key" | "code">): ReviewKey | undefined {
  if (event.key === " ") return "next";
  if (event.key === "Enter") return "reveal";
  const digit = /^Digit([1-4])$/.exec(event.code)?.[1] ?? /^[1-4]$/.exec(event.key)?.[0];
  if (digit) return Number(digit) as Grade;
  const letter = keyLetter(event);
  if (letter === "h") return "hook";
  return letter === "o" ? "note" : undefined;
}
