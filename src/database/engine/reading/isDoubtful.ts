import { foldedText } from "../../../model/searchFolding.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** Languages with words of their own for thousands and millions. */
const languages =
  "ar bg bn cs da de el en en-IN es fa fi fil fr he hi hr hu id it lt nb nl pl pt ro ru sk sr sv sw th tr uk ur vi";
/** What people write beside these words, and banks behind debits. */
const furtherWords =
  "hundred dozen tsd tuhat mds lac lacs lakhs crores ngan ti к т MM D S dr debit soll minus moins سالب";
/**
 * Where no blanks stand between words; "▲ 5" is owed in Japan and has risen elsewhere. Neither is "~5" or "<5" quite 5,
 * nor "10³" 10, and spreadsheets write "#DIV/0!" in place of a number.
 */
const signs = /[百千万萬億亿兆백천만억조负負△▲▽▼ー~±≈<>≤≥]|マイナス|พัน|หมื่น|แสน|ล้าน|#[⁰¹²³⁴-⁹]|\/#!/u;

const doubtfulWords = rememberByLanguage(() => {
  const words = new Set(furtherWords.split(" "));
  for (const language of languages.split(" ")) {
    for (const compactDisplay of ["short", "long"] as const) {
      const format = new Intl.NumberFormat(language, { notation: "compact", compactDisplay });
      // Some languages have one word behind 2 and another behind 5.
      for (const digit of [2, 5])
        for (let power = 1e3; power < 1e15; power *= 10)
          for (const { type, value } of format.formatToParts(digit * power))
            if (type === "compact") words.add(foldedText(value).replace(/\.$/, ""));
    }
  }
  return words;
});

/** "12 m²" and "95 / L" shorten nothing. */
const wordsAlone = /(?<![\p{L}\p{M}]|\/ ?)[\p{L}\p{M}॰]+(?![\p{L}\p{M}\p{No}])/gu;

/**
 * Whether something beside a number may stand for zeros of it, or for a minus. For how many zeros is not certain: "M"
 * are millions in English and thousands of them in Indonesian.
 */
export const isDoubtful = (text: string): boolean =>
  signs.test(text) ||
  (text.match(wordsAlone) ?? []).some(
    (word) => doubtfulWords().has(word) || doubtfulWords().has(foldedText(word)),
  );
