import { currencies } from "../cells/numberFormat.ts";
import { latinText } from "./latinText.ts";

/** What stands before the decimals of a number. */
export type DecimalSign = "." | ",";

/** Digits with `decimal` before their decimals and one of `marks` between groups, as in "1,234" or "12,34,567". */
const numberWith = (decimal: string, marks: string) =>
  new RegExp(
    `^(?:\\d*(?:[${decimal}]\\d*)?(?:e[+-]?\\d+)?` +
      `|[1-9]\\d{0,2}(?=([${marks}]))(?:\\1\\d{2,3})*\\1\\d{3}(?:[${decimal}]\\d*)?)$`,
    "i",
  );
const forms: Record<DecimalSign, RegExp> = {
  ".": numberWith(".٫", ",٬' "),
  ",": numberWith(",٫", ".٬' "),
};
const signs = [".", ","] as const;

const digitsInText = /[.,٫]?\d(?:[\d.,٫٬' ]*\d)?(?:e[+-]?\d+)?/i;
const longestNumber = 100;

/** The one number in a text: its digits as they are written, and what stands around them. */
function findDigits(text: string): { digits: string; around: string } | undefined {
  if (text.length > longestNumber) return undefined;
  const plain = latinText(text);
  const digits = digitsInText.exec(plain)?.[0];
  const around = digits && plain.replace(digits, "");
  return around === undefined || /\d/.test(around) ? undefined : { digits: digits ?? "", around };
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

/**
 * The number that a text says as people, spreadsheets and programs write it: "$1,234.50", "-1.234,50 €", "45%".
 * Where its only separator could stand for either, `decimals` decides. Nothing for other texts, among them those
 * with a word beside the number, unless `hasUnit` allows any.
 */
export function readNumber(text: string, decimals: DecimalSign, hasUnit = isAmountUnit): number | undefined {
  const found = findDigits(text);
  if (!found) return undefined;
  const { digits, around } = found;
  const fitting = signsThatFit(digits);
  const sign = fitting.includes(decimals) ? decimals : fitting[0];
  const minus = around.replace(/[^-+]/g, "");
  if (!sign || minus.length > 1 || !hasUnit(around.replace(/[-+() ]/g, ""))) return undefined;

  const [whole = "", fraction = ""] = digits.split(sign === "." ? /[.٫]/ : /[,٫]/);
  const number = Number(whole.replace(/[^\de+-]/gi, "") + (fraction && `.${fraction}`));
  if (!Number.isFinite(number)) return undefined;
  // Bookkeepers put what is owed in parentheses.
  return minus === "-" || /^\(.*\)$/.test(around) ? 0 - number : number;
}
