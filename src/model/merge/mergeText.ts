import { hasInlineMarks } from "../text/inlineMarks.ts";
import { flattenInlineMarks, type MarkedChar, serializeInlineMarks } from "../text/markedChars.ts";
import { mergeMarkedChars, plainText } from "./mergeMarkedChars.ts";
import { mergeWords } from "./mergeWords.ts";

/**
 * Joins two edits of one inline text against the text both began from, word by word as `mergeWords` tells,
 * with the marks of both sides.
 */
export function mergeText(base: string, local: string, remote: string): string {
  if (local === remote || remote === base) return local;
  if (local === base) return remote;
  const texts = [base, local, remote] as const;
  if (!texts.some(hasInlineMarks)) return mergeWords(...texts);
  const [before, here, there] = texts.map((text) => flattenInlineMarks(text).chars);
  return writeMerged(mergeMarkedChars(before ?? [], here ?? [], there ?? []), () => mergeWords(...texts));
}

/**
 * Some mixtures of marks and plain characters that look like markers cannot be written so that they read back.
 * The words come first: then another text that holds them is taken, or the words without any mark.
 */
export function writeMerged(chars: readonly MarkedChar[], writeElse = () => plainText(chars)): string {
  const words = plainText(chars);
  const readsBack = (text: string) => plainText(flattenInlineMarks(text).chars) === words;
  const { text } = serializeInlineMarks(chars);
  if (readsBack(text)) return text;
  const other = writeElse();
  return readsBack(other) ? other : words;
}
