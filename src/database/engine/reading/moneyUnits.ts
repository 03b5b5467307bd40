import { currencies } from "../cells/currencies.ts";
import { latinText } from "./latinText.ts";
import { rememberByLanguage } from "./rememberByLanguage.ts";

/** What people write of money wherever they are. */
const commonWords =
  "[EL]£ đ VNĐ Rs rs Rp S?Fr [Kk]r zł Kč Ft lei TL руб [Ee]uros? EURO? [Dd]ollars? [元円원] " +
  "ريال درهم دينار جنيه ليرة دولار يورو";

/** Currencies that properties don't offer. Others, such as "TOP 5" and "ESP-32", are mostly something else. */
const furtherCodes =
  "AZN BDT BGN BWP BYN ETB GHS HNL HTG ISK JMD KES KZT LKR MKD MZN NPR PYG RSD RWF TZS UAH UGX UZS ZMW";

/** The signs and words for money in the languages of the interface and in that of the region. */
const moneyUnits = rememberByLanguage((locale) => {
  const signs = new Set<string>();
  for (const language of [locale, "en", "ar"]) {
    for (const currency of Intl.supportedValuesOf("currency")) {
      const format = new Intl.NumberFormat(language, { style: "currency", currency });
      const sign = format.formatToParts(0).find(({ type }) => type === "currency")?.value ?? currency;
      if (sign !== currency) signs.add(currency).add(latinText(sign).replace(/\.$/, ""));
    }
  }
  const words = [...signs]
    .sort((a, b) => b.length - a.length)
    .map((sign) => sign.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&"))
    .concat(
      currencies.map(({ value }) => value),
      furtherCodes.split(" "),
      commonWords.split(" "),
    );
  // Of "TEUR", thousands of euros, the "T" is left.
  return new RegExp(`(?<!\\p{L}{2})(?:${words.join("|")})(?![\\p{L}\\p{M}])\\.?|(?!¢)\\p{Sc}`, "gu");
});

/** Write amounts with thousandths in the money of the region: codes of currencies begin with that of their country. */
const ownMoney = rememberByLanguage((locale) => {
  const plain = new Intl.NumberFormat(locale);
  const { region = "001" } = new Intl.Locale(plain.resolvedOptions().locale).maximize();
  // Nearly all who pay in euros write a comma.
  const hasEuros = plain.format(1.5).includes(",");
  return Intl.supportedValuesOf("currency")
    .filter((currency) => currency.startsWith(region) || (hasEuros && currency === "EUR"))
    .map(
      (currency) => new Intl.NumberFormat(locale, { style: "currency", currency, minimumFractionDigits: 3 }),
    );
});

const withoutBlanks = (text: string) => latinText(text).replace(/\s/g, "");

/** Whether a text is this number of dollars, euros or such as people of the region write their own. */
export const isOwnMoney = (text: string, number: number, locale?: string): boolean =>
  ownMoney(locale).some((money) => withoutBlanks(money.format(number)) === withoutBlanks(text));

/** What stands beside a number, without the signs and names of currencies. */
export const withoutMoneyUnits = (text: string, locale?: string): string =>
  /[\p{L}\p{Sc}]/u.test(text) ? text.replace(moneyUnits(locale), "") : text;
