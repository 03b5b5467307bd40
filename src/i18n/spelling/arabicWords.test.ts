/*
 * Checks which runs of letters count as Arabic words, and that each reported start is where the
 * word stands in the text.
 */
import { expect, test } from "vitest";
import { arabicWordsIn } from "./arabicWords.ts";

// Arabic digits split a run in two, while vowel marks, stretching strokes and Persian letters stay
// inside it.
test.each([
  ["Latin كتاب, and مدرسة.", ["كتاب", "مدرسة"]],
  ["كتاب،مدرسة؛بيت؟", ["كتاب", "مدرسة", "بيت"]],
  ["صفحة١٢باب ٥٠٪", ["صفحة", "باب"]],
  ["كَتَبَ هٰذا كـــتاب", ["كَتَبَ", "هٰذا", "كـــتاب"]],
  ["پیک 12", ["پیک"]],
  ["none", []],
])("%s has the words %j", (text, words) => {
  const found = arabicWordsIn(text);
  expect(found.map(({ word }) => word)).toEqual(words);
  for (const { word, start } of found) expect(text.startsWith(word, start)).toBe(true);
});
