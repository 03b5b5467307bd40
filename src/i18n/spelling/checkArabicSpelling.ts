import { desktop } from "../../platform/shell.ts";
import { type ArabicWord, arabicWordsIn } from "./arabicWords.ts";
import { misspelledRanges, paintSpellingHighlights } from "./misspelledRanges.ts";
import { isEditable, rangeOver } from "./spellcheckHost.ts";

/** Whether a word is misspelled. What was judged once is not asked again as long as the page lives. */
export const spellingVerdicts = new Map<string, boolean>();

const spellingTimers = new Map<HTMLElement, ReturnType<typeof setTimeout>>();

interface FoundWord extends ArabicWord {
  text: Text;
}

/** The Arabic words that somebody can edit, without the one that is just being typed. */
function findWords(root: HTMLElement, typing: boolean): FoundWord[] {
  const selection = typing ? document.getSelection() : null;
  const found: FoundWord[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    const words = arabicWordsIn(text.data);
    if (words.length === 0 || !isEditable(text)) continue;
    const caret = selection?.focusNode === text ? selection.focusOffset : -1;
    for (const { word, start } of words) if (start + word.length !== caret) found.push({ text, word, start });
  }
  return found;
}

/** Underlines what is misspelled in an editable element. */
export async function checkArabicSpelling(root: HTMLElement, typing: boolean): Promise<void> {
  const spelling = desktop()?.arabicSpell;
  if (!spelling || !root.isConnected) return;
  const found = findWords(root, typing);
  const unknown = [...new Set(found.map(({ word }) => word))].filter((word) => !spellingVerdicts.has(word));
  if (unknown.length > 0) {
    // After a failure they count as correct: a broken checker is not asked at every pause.
    const misspelled = new Set(await spelling.check(unknown).catch(() => []));
    // Meanwhile somebody may have added one of them to the dictionary.
    for (const word of unknown)
      if (!spellingVerdicts.has(word)) spellingVerdicts.set(word, misspelled.has(word));
  }
  if (!root.isConnected) {
    misspelledRanges.delete(root);
    return;
  }
  const isStillThere = ({ text, word, start }: FoundWord) =>
    root.contains(text) && text.data.startsWith(word, start);
  const misspelled = found.filter((place) => spellingVerdicts.get(place.word) && isStillThere(place));
  misspelledRanges.set(
    root,
    misspelled.map(({ text, word, start }) => ({ word, range: rangeOver(text, start, word) })),
  );
  paintSpellingHighlights();
}

/** Checks an editable element after a delay, in place of the check that it was waiting for. */
export function scheduleSpellingCheck(root: HTMLElement | null, delay: number, typing: boolean): void {
  if (!root) return;
  clearTimeout(spellingTimers.get(root));
  const check = () => {
    spellingTimers.delete(root);
    void checkArabicSpelling(root, typing);
  };
  spellingTimers.set(root, setTimeout(check, delay));
}
