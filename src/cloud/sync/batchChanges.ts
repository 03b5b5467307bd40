import { maxDocumentLength, pushBudget } from "../../api/contract/limits.ts";

/** Which of the changes, given their lengths, go into one request; one that exceeds the budget goes alone. */
export function batchChanges(
  sizes: readonly number[],
  max = maxDocumentLength,
  budget = pushBudget,
): { send: number[]; tooLarge: number[] } {
  const send: number[] = [];
  const tooLarge: number[] = [];
  let sum = 0;
  for (const [index, size] of sizes.entries()) {
    if (size > max) {
      tooLarge.push(index);
    } else if (send.length === 0 || sum + size <= budget) {
      send.push(index);
      sum += size;
    }
  }
  return { send, tooLarge };
}
