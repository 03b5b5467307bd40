import { isDoubtful } from "./isDoubtful.ts";
import { latinText } from "./latinText.ts";
import { isOwnMoney, withoutMoneyUnits } from "./moneyUnits.ts";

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
/** "49,-" has no cents. */
const dashedDecimals = /(?<=\d[.,])[-=]+(?!\d)/;
/** Nor have "499:-", "500 Rs/-" and "50 Fr.-"; but Arabic words for money end with a point of their own. */
const dashBehind = /(?<=#.*)(?:[,:/]|(?<=[\p{Lu}\p{Ll}])\.) ?[-=]+/u;
/** In Cape Verde "20$50" has its sign for a point. */
const signForPoint = /(?<=\d)\$(?=\d\d(?!\d))/;
const hyphens = /(?<=\p{L})-(?=\p{L})/gu;
const longestNumber = 100;

/** The one number in a text, its digits as they are written, and the text around them with "#" in their place. */
function findDigits(text: string): { digits: string; around: string } | undefined {
  if (text.length > longestNumber) return undefined;
  const plain = latinText(text).replace(dashedDecimals, "00").replace(signForPoint, ",");
  const [digits] = digitsInText.exec(plain) ?? [];
  if (digits === undefined) return undefined;
  const around = plain.replace(digits, "#").replace(dashBehind, "").replace(hyphens, "");
  return /\d/.test(around) ? undefined : { digits, around };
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
    // "3,5 Mio €" stays a text, also in files that write their numbers otherwise.
    const isCertain = sign && !other && readNumber(text, { decimals: sign }) !== undefined;
    if (isCertain) commas += sign === "," ? 1 : -1;
  }
  return commas === 0 ? undefined : commas > 0 ? "," : ".";
}

/** Whether a number is below zero; nothing where a minus may as well be a dash. */
function isNegative(around: string): boolean | undefined {
  // Bookkeepers put what is owed in parentheses, or the minus last.
  if (!/-|\(.*#.*\)/.test(around)) return false;
  // "-RM 5" and "Room -5" have a minus; "Room-5", "Room - 5" and "5 - done" may have none.
  return !/\p{L}/u.test(around) || /^[^-]*(?<!\S)-(?! )[^-]*#[^-]*$/.test(around) || undefined;
}

/** Dinars, and the rial of Oman, have thousandths. */
const thousandths = /[BIJKLT]\p{Lu}?D(?!\p{L})|OMR|د\.|دينار|ر\.ع/u;

/**
 * The number in a text as people, spreadsheets and programs write it: "$1,234.50", "-1.234,50 €", "12 sign-ups".
 * Where its only separator could stand for either, the region decides. Nothing for texts with no number or several, nor
 * where what stands beside it leaves its sign or its size open.
 */
export function readNumber(text: string, { decimals, locale }: NumberHabits): number | undefined {
  const found = findDigits(text);
  if (!found) return undefined;
  const { digits, around } = found;
  const rest = withoutMoneyUnits(around, locale);
  const isBelowZero = isNegative(rest);
  const fitting = signsThatFit(digits);
  const sign = fitting.includes(decimals) ? decimals : fitting[0];
  if (!sign || isBelowZero === undefined || isDoubtful(rest)) return undefined;

  const [whole = "", fraction = ""] = digits.split(sign === "." ? /[.٫]/ : /[,٫]/);
  const written = whole.replace(/[^\de+-]/gi, "") + (fraction && `.${fraction}`);
  const size = Number(written);
  // The last digits of a long reference would become others.
  const isRounded = size > Number.MAX_SAFE_INTEGER && /^\d+$/.test(written) && String(size) !== written;
  if (!Number.isFinite(size) || isRounded) return undefined;
  const number = isBelowZero ? 0 - size : size;
  // "15.000 €" are hardly 15, even in America, where "$3.459" is a price of petrol.
  const mayBeThousands = fitting[1] && fraction.length === 3 && rest !== around && !thousandths.test(around);
  return mayBeThousands && !isOwnMoney(text, number, locale) ? undefined : number;
}

/** Whether a text is an amount and nothing else: not "Room 12", and no telephone number such as "+49 30 123". */
export function isAmount(text: string, { locale }: Pick<NumberHabits, "locale"> = {}): boolean {
  const { digits = "", around = "" } = findDigits(text) ?? {};
  const rest = withoutMoneyUnits(around, locale);
  const isTelephone = rest === around && rest.includes("+") && digits.includes(" ");
  return /^[-+() %]*#[-+() %]*$/.test(rest) && !isTelephone;
}
