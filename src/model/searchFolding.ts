/** A text as searches compare it, with the way back to the text as written. */
export interface FoldedText {
  folded: string;
  /** For each code unit of `folded` where its character began; last, the length of the text. */
  map: number[];
}

/** Where a match lies in the text as written. */
export type TextSpan = readonly [start: number, end: number];

const tatweel = "ـ";
/** Letters that readers of Arabic treat as one, and the sigma that ends a Greek word. */
const sameLetters: Record<string, string> = { ٱ: "ا", ى: "ي", ة: "ه", ς: "σ" };
const mark = /\p{M}/u;

function foldCharacter(character: string): string {
  if (character < "\u0080") return character.toLowerCase();
  let folded = "";
  for (const part of character.normalize("NFD")) {
    // Hamza and madda on an alef are split off as marks too, which leaves the plain letter.
    if (part === tatweel || mark.test(part)) continue;
    folded += sameLetters[part] ?? part.toLowerCase();
  }
  return folded;
}

/** Drops case, accents of every script and Arabic spelling variants. */
export function foldForSearch(text: string): FoldedText {
  let folded = "";
  const map: number[] = [];
  let position = 0;
  for (const character of text) {
    const piece = foldCharacter(character);
    folded += piece;
    for (let unit = 0; unit < piece.length; unit++) map.push(position);
    position += character.length;
  }
  map.push(text.length);
  return { folded, map };
}

const foreign = /[\u0080-\uffff]/;

/** The folded text alone, for looking through many texts. */
export function foldedText(text: string): string {
  if (!foreign.test(text)) return text.toLowerCase();
  return text
    .normalize("NFD")
    .replace(/[\p{M}ـ]/gu, "")
    .toLowerCase()
    .replace(/[ٱىةς]/g, (letter) => sameLetters[letter] ?? letter);
}

/** Tells whether a text holds what somebody looks for, however either is spelt. */
export function searchTest(query: string): (text: string) => boolean {
  const wanted = foldedText(query.trim());
  return (text) => foldedText(text).includes(wanted);
}

/** Every place of the query in the text, in order and without overlaps. */
export function findFoldedMatches(text: string, query: string, limit = 2000): TextSpan[] {
  const wanted = foldForSearch(query.trim()).folded;
  if (!wanted) return [];
  const { folded, map } = foldForSearch(text);
  const matches: TextSpan[] = [];
  let from = folded.indexOf(wanted);
  while (from !== -1 && matches.length < limit) {
    const last = map[from + wanted.length - 1] ?? 0;
    const lastLength = (text.codePointAt(last) ?? 0) > 0xffff ? 2 : 1;
    matches.push([map[from] ?? 0, last + lastLength]);
    from = folded.indexOf(wanted, from + wanted.length);
  }
  return matches;
}
