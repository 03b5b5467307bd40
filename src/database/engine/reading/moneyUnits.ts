import { currencies } from "../cells/currencies.ts";
import { latinText } from "./latinText.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** "US$", "US $", "$ CA", "£E". */
const anySign = "(?:US )?[A-Za-z]{0,3}\\p{Sc}(?: ?[A-Z]{1,3}(?!\\p{L}))?";

/** What people write of money wherever they are; "TL-5" is none. */
const commonWords =
  "Rs rs Rp S?Fr [DNS]?[Kk]r zł Kč Ft lei TL(?!-) руб щ\\.д [Ee]uros? EURO? [Dd]ollars? " +
  "[جدرل]\\.[أإبتجسعقكلمي] ريال درهم دينار جنيه ليرة دولار يورو";

const unitsOf = (words: readonly string[]) =>
  new RegExp(`(?:[元円원]|(?<!\\p{L})(?:${words.join("|")})(?![\\p{L}\\p{M}])\\.?) *`, "gu");

const commonUnits = unitsOf([anySign, ...currencies.map(({ value }) => value), ...commonWords.split(" ")]);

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
  const rest = text.replace(commonUnits, "");
  // Finding out what the region writes takes long.
  return /\p{L}/u.test(rest) ? text.replace(regionalMoney(locale).units, "").replace(commonUnits, "") : rest;
}

/** Whether people of the region write this sign before their amounts. */
export const isWrittenFirst = (sign: string, locale?: string): boolean =>
  regionalMoney(locale).first.has(sign);
