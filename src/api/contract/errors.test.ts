import { expect, test } from "vitest";
import { arabicDictionary } from "../../i18n/arabicDictionary.ts";
import { compileDictionary } from "../../i18n/translation.ts";
import { apiErrors } from "./errors.ts";

test("every sentence that the server can answer has its Arabic wording", () => {
  const lookup = compileDictionary(arabicDictionary);
  const sentences = Object.values(apiErrors).map(([, sentence]) => sentence);
  expect(sentences.filter((sentence) => !lookup(sentence))).toEqual([]);
});
