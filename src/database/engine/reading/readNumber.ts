import { currencies } from "../cells/currencies.ts";
import { latinText } from "./latinText.ts";

/** What stands before the decimals of a number. */
export type DecimalSign = "." | ",";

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
/** "49,-" and "500/-" have no cents. */
const dashedDecimals = /(\d)([.,/])[-=]+(?!\d)/;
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
  const plain = latinText(text).replace(
    dashedDecimals,
    (_all, digit, sign) => digit + (sign === "/" ? "" : `${sign}00`),
  );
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

const codes = currencies.map(({ value }) => value).join("|");
/** What people write where a currency has no sign of its own. */
const currencyWords =
  "Rs|rs|RS|R|Rp|RM|S?Fr\\.|[DNS]?[Kk]r|zł|Kč|Ft|lei|TL|NIS|S/|руб|р|щ\\.д|[Ee]uros?|EURO?|[Dd]ollars?" +
  "|[جدرل]\\.[أإبتجسعقكلمي]|ريال|درهم|دينار|جنيه|ليرة|دولار|يورو";
/** The signs and names of currencies. "CHF-5" is below zero, but "RS-232" is no amount. */
const units = new RegExp(
  `(?:[元円원]|(?<!\\p{L})(?:[A-Za-z]{0,3}\\p{Sc}(?: ?[A-Z]{2,3}(?!\\p{L}))?` +
    `|(?:${codes})(?!\\p{L})|(?:${currencyWords})(?![\\p{L}-])\\.?)) *`,
  "gu",
);

/** The zeros that words behind a number stand for. */
const zerosOf: Record<string, number> = {
  ...{ k: 3, m: 6, b: 9, bn: 9, tsd: 3, mio: 6, mln: 6, mrd: 9, lakh: 5, crore: 7 },
  ...{ million: 6, millionen: 6, billion: 9, ألف: 3, مليون: 6, مليار: 9 },
  ...{ 万: 4, 萬: 4, 만: 4, 億: 8, 亿: 8, 억: 8 },
};
const zerosWord = new RegExp(
  `^ ?(${Object.keys(zerosOf).join("|")})(?:(?<=[万萬만億亿억])|(?![\\p{L}-])\\.?)`,
  "iu",
);

interface FoundAmount extends FoundDigits {
  zeros: number;
  isMoney: boolean;
}

const withoutUnits = (text: string) => text.replace("%", "").replace(units, "");

/** The one number in a text. Beside it stays what is neither its unit nor a word for its zeros. */
function findAmount(text: string): FoundAmount | undefined {
  const found = findDigits(text);
  if (!found) return undefined;
  const { digits, before, after } = found;
  const isMoney = (before + after).search(units) >= 0;
  const [all = "", word = ""] = zerosWord.exec(after) ?? [];
  // "$5M" is money, "5M" may be a size.
  const isMeant = isMoney || !/^[a-z]$/i.test(word);
  return {
    digits,
    before: withoutUnits(before),
    after: withoutUnits(after.slice(isMeant ? all.length : 0)),
    zeros: (isMeant && zerosOf[word.toLowerCase()]) || 0,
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
 * "-1.234,50 €", "12 sign-ups". Where its only separator could stand for either, `decimals` decides. Nothing for
 * texts with no number or several.
 */
export function readNumber(text: string, decimals: DecimalSign): number | undefined {
  const found = findAmount(text);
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
export function isAmount(text: string): boolean {
  const found = findAmount(text);
  if (!found) return false;
  const signs = signsAround(found);
  return /^[-+()]*$/.test(signs) && (found.isMoney || !(signs.includes("+") && found.digits.includes(" ")));
}

/** Whether a text is money with a point in it, such as "15.000 €". */
export function isPointedMoney(text: string): boolean {
  const found = findAmount(text);
  return found?.isMoney === true && found.digits.includes(".");
}
