import { FormulaError } from "../formulaValue.ts";
import { numberToText } from "../values/numberToText.ts";

const styles = new Map<string, Intl.NumberFormatOptions>([
  ["percent", { style: "percent" }],
  ["commas", {}],
  ["number_with_commas", {}],
]);

const currencies = {
  dollar: "USD",
  euro: "EUR",
  pound: "GBP",
  yen: "JPY",
  rupee: "INR",
  won: "KRW",
  yuan: "CNY",
  real: "BRL",
  lira: "TRY",
  riyal: "SAR",
  dirham: "AED",
};
for (const [word, currency] of Object.entries(currencies)) styles.set(word, { style: "currency", currency });

const wrongPlaces = "formatNumber() takes 0 to 100 decimal places";

/** Making a formatter takes longer than formatting a thousand numbers with it. */
const formatters = new Map<string, Intl.NumberFormat>();

/** A number as text in a format such as "percent" or "euro", as the device's region writes it. */
export function formatNumber(number: number, format: string, decimals?: number): string {
  const places = decimals === undefined ? undefined : Math.trunc(decimals);
  if (places !== undefined && !(places >= 0 && places <= 100)) throw new FormulaError(wrongPlaces);
  const word = format.toLowerCase();
  const style = styles.get(word);
  if (!style) return places === undefined ? numberToText(number) : fixedPoint(number, places);

  const key = `${word} ${places}`;
  const formatter = formatters.get(key) ?? makeFormatter(style, places);
  formatters.set(key, formatter);
  return formatter.format(number);
}

function makeFormatter(style: Intl.NumberFormatOptions, places: number | undefined): Intl.NumberFormat {
  try {
    const digits = { minimumFractionDigits: places, maximumFractionDigits: places };
    return new Intl.NumberFormat(undefined, { ...style, ...digits });
  } catch (error) {
    // Older platforms write no more than 20 places.
    if (error instanceof RangeError) throw new FormulaError(wrongPlaces);
    throw error;
  }
}

function fixedPoint(number: number, places: number): string {
  if (!Number.isFinite(number)) return numberToText(number);
  // `toFixed` turns to exponents where numbers are whole anyway.
  if (Math.abs(number) < 1e21) return number.toFixed(places);
  return places > 0 ? `${BigInt(number)}.${"0".repeat(places)}` : String(BigInt(number));
}
