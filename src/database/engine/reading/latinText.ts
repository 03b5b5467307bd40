/** The digits of every script stand in a row, from its zero on. */
function plainDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0;
  let value = 0;
  while (/\p{Nd}/u.test(String.fromCodePoint(code - value - 1))) value++;
  return String(value % 10);
}

/** How far the wide letters of East Asian keyboards stand behind the plain ones. */
const wideOffset = 0xfee0;

/**
 * The text with the digits, blanks, signs and halves of a day that every program reads, and without marks for its
 * direction.
 */
export const latinText = (text: string): string =>
  // Tables hold thousands of texts with nothing to change.
  /^[ -~€£]*$/.test(text) ? text.trim() : latinSigns(text);

const latinSigns = (text: string): string =>
  text
    .replace(/(?!\d)\p{Nd}/gu, plainDigit)
    .replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - wideOffset))
    .replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, "")
    .replace(/[−‒–—]/g, "-")
    .replace(/[’‘]/g, "'")
    .replaceAll("٪", "%")
    .replaceAll("،", ",")
    .replace(/\s/g, " ")
    .trim()
    .replace(/(:\d{2}) ?([صم])$/, (_all, minutes, half) => `${minutes} ${half === "م" ? "PM" : "AM"}`);
