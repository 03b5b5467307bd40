import { latinText } from "./latinText.ts";
import { isWrittenFirst, withoutMoneyUnits, zerosOfShortening } from "./moneyUnits.ts";

/** What stands before the decimals of a number. */
export type DecimalSign = "." | ",";

/** How people write numbers: what "1.234" means, and what they call their money, else as on the device. */
export interface NumberHabits {
  decimals: DecimalSign;
  locale?: string;
}

/** Digits with `decimal` before their decimals and one of `marks` between groups, as in "1,234" or "12,34,567". */
const numberWith = (decimal: string, marks: string) =>
  new RegExp(
    `^(?:\\d*(?:[${decimal}]\\d*)?(?:e[+-]?\\d+)?` +
      `|[1-9]\\d{0,2}(?=([${marks}]))(?:\\1(?:\\d{3}|\\d{2}(?=,)))*\\1\\d{3}(?:[${decimal}]\\d*)?)$`,
    "i",
  );
const forms: Record<DecimalSign, RegExp> = {
  ".": numberWith(".٫", ",٬' "),
  ",": numberWith(",٫", ".٬' "),
};
const signs = [".", ","] as const;

/** The point of "Rs.500" belongs to the word before it. */
const digitsInText = /(?:(?<!\p{L})[.,٫])?\d(?:[\d.,٫٬' ]*\d)?(?:e[+-]?\d+)?/iu;
/** "49,-", "499:-" and "500/-" have no cents. */
const dashedDecimals = /(\d)([.,:/])[-=]+(?!\d)/;
/** In Cape Verde "20$50" has its sign for a point. */
const signForPoint = /(\d)\$(?=\d\d(?!\d))/;
const longestNumber = 100;

interface FoundDigits {
  digits: string;
  /** What stands on either side. */
  before: string;
  after: string;
}

/** The one number in a text, its digits as they are written. */
function findDigits(text: string): FoundDigits | undefined {
  if (text.length > longestNumber) return undefined;
  const plain = latinText(text)
    .replace(dashedDecimals, (_all, digit, sign) => digit + (/[:/]/.test(sign) ? "" : `${sign}00`))
    .replace(signForPoint, "$1,");
  const match = digitsInText.exec(plain);
  if (!match) return undefined;
  const [digits] = match;
  const [before, after] = [plain.slice(0, match.index), plain.slice(match.index + digits.length)];
  return /\d/.test(after) ? undefined : { digits, before, after };
}

const signsThatFit = (digits: string) => signs.filter((sign) => forms[sign].test(digits));

/**
 * The decimal sign that most of these texts can only have; none when they leave it open. "37,95" and "0.500" are
 * certain, "1.234" is not.
 */
export function decimalSignOf(texts: readonly string[]): DecimalSign | undefined {
  let commas = 0;
  for (const text of texts) {
    const [sign, other] = signsThatFit(findDigits(text)?.digits ?? "");
    if (sign && !other) commas += sign === "," ? 1 : -1;
  }
  return commas === 0 ? undefined : commas > 0 ? "," : ".";
}

/** How many zeros words behind a number stand for. */
const zerosOf = new Map(
  Object.entries({
    3: "k tsd thousand tausend ألف",
    4: "万 萬 만",
    5: "lakh",
    6: "m mio mln million millions millionen مليون",
    7: "crore",
    8: "億 亿 억",
    9: "b bn mrd billion billions milliarde milliarden مليار",
    12: "trillion trillions billionen 万亿 萬億",
  }).flatMap(([zeros, words]) => words.split(" ").map((word) => [word, Number(zeros)] as const)),
);
const zerosWord = new RegExp(
  // "万亿" stands before "万".
  `^ ?(${[...zerosOf.keys()].reverse().join("|")})(?:(?<=[万萬만億亿억])|(?![\\p{L}-])\\.?)`,
  "iu",
);

/** Any other word may be one by which the region shortens its money, but no "E£". */
const anyWord = /^ ?([\p{L}\p{M}॰]+)(?![\p{L}\p{M}\p{Sc}-])\.?/u;

interface FoundAmount extends FoundDigits {
  zeros: number;
  isMoney: boolean;
}

/** The one number in a text. Beside it stays what is neither its unit nor a word for its zeros. */
function findAmount(text: string, locale?: string): FoundAmount | undefined {
  const found = findDigits(text);
  if (!found) return undefined;
  const withoutUnits = (beside: string) => withoutMoneyUnits(beside.replace("%", ""), locale);
  const [before, after] = [withoutUnits(found.before), withoutUnits(found.after)];
  const isMoney = before + after !== (found.before + found.after).replace("%", "");
  const [all = "", word = ""] =
    zerosWord.exec(found.after) ?? (isMoney ? anyWord.exec(found.after) : null) ?? [];
  // "$5M" is money, "5M" may be a size.
  const isMeant = isMoney || !/^[a-z]$/i.test(word);
  const zeros =
    (isMeant && word && (zerosOf.get(word.toLowerCase()) ?? zerosOfShortening(word, locale))) || 0;
  return {
    digits: found.digits,
    before,
    after: zeros ? withoutUnits(found.after.slice(all.length)) : after,
    zeros,
    isMoney,
  };
}

const signsAround = ({ before, after }: FoundDigits) => (before + after).replaceAll(" ", "");

/** Whether the signs around a number say that it is below zero. */
function isNegative(amount: FoundAmount): boolean {
  // Bookkeepers put what is owed in parentheses, or the minus last.
  if (/^-?\(\)$/.test(signsAround(amount)) || /^\P{L}*-$/u.test(amount.after)) return true;
  // "-5", "- 5" and "Room -5" have a minus, "Room-5" and "Room - 5" a dash.
  return /^ *- *$|(?<![\p{L}\p{M}])-$/u.test(amount.before);
}

/**
 * The number in a text as people, spreadsheets and programs write it, whatever stands beside it: "$1,234.50",
 * "-1.234,50 €", "12 sign-ups". Where its only separator could stand for either, the region decides. Nothing for
 * texts with no number or several.
 */
export function readNumber(text: string, { decimals, locale }: NumberHabits): number | undefined {
  const found = findAmount(text, locale);
  if (!found) return undefined;
  const { digits, zeros } = found;
  const fitting = signsThatFit(digits);
  const sign = fitting.includes(decimals) ? decimals : fitting[0];
  if (!sign) return undefined;

  const [whole = "", fraction = ""] = digits.split(sign === "." ? /[.٫]/ : /[,٫]/);
  const written = whole.replace(/[^\de+-]/gi, "") + (fraction && `.${fraction}`);
  const number = Number(zeros ? `${written}e${zeros}` : written);
  if (!Number.isFinite(number)) return undefined;
  return isNegative(found) ? 0 - number : number;
}

/** Whether a text is an amount and nothing else: not "Room 12", and no telephone number such as "+49 30 123". */
export function isAmount(text: string, { locale }: Pick<NumberHabits, "locale"> = {}): boolean {
  const found = findAmount(text, locale);
  if (!found) return false;
  const signs = signsAround(found);
  return /^[-+()]*$/.test(signs) && (found.isMoney || !(signs.includes("+") && found.digits.includes(" ")));
}

/** Whether a text is money as people of the region write it, and not programs: "15.000 €" in Germany, but no "$3.459". */
export function isRegionalMoney(text: string, { locale }: Pick<NumberHabits, "locale">): boolean {
  const found = findAmount(text, locale);
  if (!found?.isMoney) return false;
  const sign = (findDigits(text)?.before ?? "").replace(/[-+( ]/g, "");
  return sign === "" || isWrittenFirst(sign, locale);
}
