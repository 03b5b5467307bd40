/** A text as it is searched and shown: without vowel marks and tatweel, with single spaces. */
export const plain = (text: string): string =>
  text
    .replace(/[\u064B-\u065F\u0670\u0640]/g, "")
    .replace(/\s+/g, " ")
    .trim();

/** Lower case, as long as the text itself. */
function lowerCase(text: string): string {
  const whole = text.toLowerCase();
  if (whole.length === text.length) return whole;
  return text.replace(/./gsu, (character) => {
    const lower = character.toLowerCase();
    return lower.length === character.length ? lower : character;
  });
}

/** Brings the forms of one letter together. Every character keeps its place. */
export const fold = (text: string): string =>
  lowerCase(text)
    .replace(/[أإآٱ]/g, "ا")
    .replace(/ة/g, "ه")
    .replace(/ى/g, "ي");

/** The words that somebody searches for; none for blanks and vowel marks. */
export const termsOf = (text: string): string[] => fold(plain(text)).split(" ").filter(Boolean);
