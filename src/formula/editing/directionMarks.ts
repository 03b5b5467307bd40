/** An invisible letter of a script that runs from left to right. */
export const directionMark = "\u200e";

/** The end of a text whose last letters run from right to left. */
const textEnd = /(?<=[\p{Script=Arabic}\p{Script=Hebrew}][^A-Za-z"'“”]*)["'”](?!\u200e)/gu;

/**
 * The formula as it should be shown: numbers and signs behind an Arabic text would run on to its left, and
 * `prop("السعر") * 2` begin with the 2.
 */
export function withDirectionMarks(formula: string): string {
  return formula.replace(textEnd, `$&${directionMark}`);
}

export function withoutDirectionMarks(text: string): string {
  return text.replaceAll(directionMark, "");
}
