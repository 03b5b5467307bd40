import { openSpelling } from "../desktop/operations/files/openSpelling.ts";
import type { Host, HostWindow } from "../desktop/operations/hostOperations.ts";
import { arabicWordsIn } from "../src/i18n/spelling/arabicWords.ts";

/**
 * Reads texts, given by the place where they stand, with the dictionary that the desktop program uses, and answers
 * what it does not know there; null where it is not installed. Right words that it lacks stand in
 * `scripts/spelling/ar.txt`.
 */
export async function misspeltWords(texts: Iterable<readonly [place: string, text: string]>) {
  const spelling = await openSpelling({ folder: import.meta.dirname } as Host);
  if (!spelling) return null;
  const places = new Map<string, string>();
  for (const [place, text] of texts)
    for (const { word } of arabicWordsIn(text)) if (!places.has(word)) places.set(word, place);
  const misspelt = await spelling.connect({} as HostWindow).check([...places.keys()]);
  return misspelt.map((word) => ({ word, place: places.get(word) }));
}
