/*
 * Holds the sentences of `apiErrors` against the Arabic dictionary.
 */
import { expect, test } from "vitest";
import { inArabic } from "../../i18n/arabicDictionary.ts";
import { apiErrors } from "./errors.ts";

test("every sentence that the server can answer has its Arabic wording", () => {
  const sentences = Object.values(apiErrors).map(([, sentence]) => sentence);
  // Filtering first makes a failure list the missing sentences.
  expect(sentences.filter((sentence) => !inArabic(sentence))).toEqual([]);
});
