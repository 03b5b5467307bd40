import { type OuterJsonOptions, readOuterJson } from "../frame/json/outerJson.ts";

/** Shorter texts are read within a few milliseconds. */
const shortText = 512 * 1024;
/** More than the largest tables of people have; each takes more memory than it has letters. */
const mostValues = 1_000_000;

/**
 * What the text of a document says; others have their turns while a long one is read. Where anybody can ask for it,
 * `hold` is told of its values.
 */
export function* parsePage(text: Buffer, hold?: OuterJsonOptions["hold"]): Generator<undefined, unknown> {
  if (text.length <= shortText) return JSON.parse(text.toString());
  return yield* readOuterJson(text, Number.POSITIVE_INFINITY, { mostValues, hold });
}
