import { currencies } from "../cells/currencies.ts";
import { latinText } from "./latinText.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** "US$", "US $", "$ CA", "£E". */
const anySign = "(?:US )?[A-Za-z]{0,3}\\p{Sc}(?: ?[A-Z]{1,3}(?!\\p{L}))?";

/** What people write of money wherever they are; "TL-5" is none. */
const commonWords =
  "Rs rs Rp S?Fr [DNS]?[Kk]r zł Kč Ft lei TL(?!-) руб щ\\.д [Ee]uros? EURO? [Dd]ollars? " +
  "[جدرل]\\.[أإبتجسعقكلمي] ريال درهم دينار جنيه ليرة دولار يورو";

/** Currencies that properties don't offer. Others, such as "TOP 5" and "ESP-32", are mostly something else. */
const furtherCodes =
  "AZN BDT BGN BHD BWP BYN DZD ETB GHS HNL IQD ISK JMD JOD KES KZT LBP LKR LYD MKD MZN NPR OMR PYG RSD RWF SYP TND " +
  "TZS UAH UGX UZS XAF XOF YER ZMW";

const unitsOf = (words: readonly string[]) =>
  new RegExp(`(?:[元円원]|(?<!\\p{L})(?:${words.join("|")})(?![\\p{L}\\p{M}])\\.?) *`, "gu");

const commonUnits = unitsOf([
  anySign,
  ...currencies.map(({ value }) => value),
  ...`${furtherCodes} ${commonWords}`.split(" "),
]);

/** The signs of a region, such as "Ksh", "S/" and "R", which elsewhere may be anything. */
const regionalMoney = rememberByLanguage((locale) => {
  const words: string[] = [];
  const first = new Set<string>();
  for (const currency of Intl.supportedValuesOf("currency")) {
    const parts = new Intl.NumberFormat(locale, { style: "currency", currency }).formatToParts(0);
    const place = parts.findIndex(({ type }) => type === "currency");
    const sign = latinText(parts[place]?.value ?? "");
    if (sign === currency || sign === "") continue;
    words.push(currency, sign.replace(/\.$/, "").replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&"));
    if (place < parts.findIndex(({ type }) => type === "integer")) first.add(sign);
  }
  return { units: unitsOf(words), first };
});

/** What stands beside a number, without the signs and names of currencies. */
export function withoutMoneyUnits(text: string, locale?: string): string {
  if (!/[\p{L}\p{Sc}]/u.test(text)) return text;
  const rest = text.replace(commonUnits, "");
  // Finding out what the region writes takes long.
  return /\p{L}/u.test(rest) ? text.replace(regionalMoney(locale).units, "").replace(commonUnits, "") : rest;
}

/** Whether people of the region write this sign before their amounts. */
export const isWrittenFirst = (sign: string, locale?: string): boolean =>
  regionalMoney(locale).first.has(sign);

/** How many zeros the words stand for by which a region shortens its amounts: "T" in America, "L" in India. */
const shortenings = rememberByLanguage((locale) => {
  const zerosOf = new Map<string, number>();
  for (const compactDisplay of ["short", "long"] as const) {
    const format = new Intl.NumberFormat(locale, { notation: "compact", compactDisplay });
    // Some languages have one word behind 2 and another behind 5.
    for (const digit of [2, 5]) {
      for (let zeros = 3; zeros < 15; zeros++) {
        const parts = format.formatToParts(digit * 10 ** zeros);
        const word = parts.find(({ type }) => type === "compact")?.value ?? "";
        const shown = parts.filter(({ type }) => type === "integer").map(({ value }) => value);
        const name = wordAlone(word);
        if (name && !zerosOf.has(name)) zerosOf.set(name, zeros + 1 - shown.join("").length);
      }
    }
  }
  return zerosOf;
});

const wordAlone = (word: string) => latinText(word).toLowerCase().replace(/\.$/, "");

/** The zeros of a word behind an amount of money, as people of the region shorten it. */
export const zerosOfShortening = (word: string, locale?: string): number =>
  shortenings(locale).get(wordAlone(word)) ?? 0;
