import type { PlacedWord } from "./spellcheckHost.ts";

/** What is underlined in each editable element. */
export const misspelledRanges = new Map<HTMLElement, readonly PlacedWord[]>();

/** Underlines by a highlight of the browser, which adds nothing to the document. */
export function paintSpellingHighlights(): void {
  if (!("highlights" in CSS)) return;
  const highlight = new Highlight();
  for (const [root, words] of misspelledRanges) {
    if (!root.isConnected) misspelledRanges.delete(root);
    else for (const { range } of words) if (!range.collapsed) highlight.add(range);
  }
  CSS.highlights.set("arabic-spelling", highlight);
}

export function forgetMisspelled(word: string): void {
  for (const [root, words] of misspelledRanges)
    misspelledRanges.set(
      root,
      words.filter((other) => other.word !== word),
    );
  paintSpellingHighlights();
}
