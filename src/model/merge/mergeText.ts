import { hasInlineMarks } from "../text/inlineMarks.ts";
import { flattenInlineMarks, serializeInlineMarks } from "../text/markedChars.ts";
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
  const merged = mergeMarkedChars(before ?? [], here ?? [], there ?? []);
  const { text } = serializeInlineMarks(merged);
  // Some mixtures of marks and plain characters that look like markers cannot be written.
  const reads = plainText(flattenInlineMarks(text).chars) === plainText(merged);
  return reads ? text : mergeWords(...texts);
}
