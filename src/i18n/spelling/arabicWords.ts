/** Letters with their marks. Arabic digits and signs such as the comma lie between these ranges, and end a word. */
export const arabicWordPattern = /[\u0621-\u0652\u0670-\u06d3]+/g;

export interface ArabicWord {
  word: string;
  start: number;
}

export const arabicWordsIn = (text: string): ArabicWord[] =>
  Array.from(text.matchAll(arabicWordPattern), ({ 0: word, index }) => ({ word, start: index }));
