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
/** "49,-" has no cents. */
const dashedDecimals = /(\d)([.,])-+(?!\d)/;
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
  const plain = latinText(text).replace(dashedDecimals, (_all, digit, sign) => `${digit}${sign}00`);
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

/** The currencies as people of this device write them, and by their codes. */
let currencySigns: Set<string> | undefined;

function readCurrencySigns(): Set<string> {
  const signsOf = (currency: string) =>
    (["symbol", "narrowSymbol"] as const).map((currencyDisplay) => {
      const format = new Intl.NumberFormat(undefined, { style: "currency", currency, currencyDisplay });
      const sign = format.formatToParts(0).find(({ type }) => type === "currency");
      return latinText(sign?.value ?? currency);
    });
  return new Set(currencies.flatMap(({ value }) => [value, ...signsOf(value)]));
}

function isAmountUnit(unit: string): boolean {
  if (unit === "" || unit === "%" || /^[a-z]{0,3}\p{Sc}[a-z]{0,3}$/iu.test(unit)) return true;
  currencySigns ??= readCurrencySigns();
  return currencySigns.has(unit);
}

const withoutSigns = (text: string) => text.replace(/[-+() ]/g, "");

/** Whether the signs around a number say that it is below zero. */
function isNegative({ before, after }: FoundDigits): boolean {
  // Bookkeepers put what is owed in parentheses, or the minus last.
  if (/^\p{Sc}?\(.*\)$/u.test(before + after)) return isAmountUnit(withoutSigns(before + after));
  if (/^\P{L}*-$/u.test(after)) return true;
  // "-5", "- 5", "-CHF 5" and "Room -5" have a minus, "Room-5" and "Room - 5" a dash.
  const unit = /(?:^-|(?<![\p{L}\p{M}])-(?! ))([^-]*)$/u.exec(before)?.[1];
  return unit !== undefined && isAmountUnit(withoutSigns(unit));
}

/**
 * The number in a text as people, spreadsheets and programs write it, whatever stands beside it: "$1,234.50",
 * "-1.234,50 €", "12 sign-ups". Where its only separator could stand for either, `decimals` decides. Nothing for
 * texts with no number or several.
 */
export function readNumber(text: string, decimals: DecimalSign): number | undefined {
  const found = findDigits(text);
  if (!found) return undefined;
  const { digits } = found;
  const fitting = signsThatFit(digits);
  const sign = fitting.includes(decimals) ? decimals : fitting[0];
  if (!sign) return undefined;

  const [whole = "", fraction = ""] = digits.split(sign === "." ? /[.٫]/ : /[,٫]/);
  const number = Number(whole.replace(/[^\de+-]/gi, "") + (fraction && `.${fraction}`));
  if (!Number.isFinite(number)) return undefined;
  return isNegative(found) ? 0 - number : number;
}

/** Whether a text is an amount and nothing else: not "Room 12", and no telephone number such as "+49 30 123". */
export function isAmount(text: string): boolean {
  const found = findDigits(text);
  if (!found) return false;
  const around = found.before + found.after;
  return isAmountUnit(withoutSigns(around)) && !(around.includes("+") && found.digits.includes(" "));
}
