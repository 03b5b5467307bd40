import type { NumberDisplay } from "../../../model/records.ts";

interface Choice {
  value: string;
  label: string;
}

export const numberFormats: readonly Choice[] = [
  { value: "number", label: "Number" },
  { value: "commas", label: "Number with commas" },
  { value: "percent", label: "Percent" },
];

/** Stored by their ISO codes, and Bitcoin in their manner. */
export const currencies: readonly Choice[] = [
  { value: "USD", label: "US dollar" },
  { value: "EUR", label: "Euro" },
  { value: "GBP", label: "Pound sterling" },
  { value: "SAR", label: "Saudi riyal" },
  { value: "AED", label: "UAE dirham" },
  { value: "EGP", label: "Egyptian pound" },
  { value: "SDG", label: "Sudanese pound" },
  { value: "KWD", label: "Kuwaiti dinar" },
  { value: "QAR", label: "Qatari riyal" },
  { value: "TRY", label: "Turkish lira" },
  { value: "ILS", label: "Israeli shekel" },
  { value: "JPY", label: "Japanese yen" },
  { value: "CNY", label: "Chinese yuan" },
  { value: "HKD", label: "Hong Kong dollar" },
  { value: "TWD", label: "New Taiwan dollar" },
  { value: "SGD", label: "Singapore dollar" },
  { value: "KRW", label: "South Korean won" },
  { value: "INR", label: "Indian rupee" },
  { value: "PKR", label: "Pakistani rupee" },
  { value: "IDR", label: "Indonesian rupiah" },
  { value: "MYR", label: "Malaysian ringgit" },
  { value: "PHP", label: "Philippine peso" },
  { value: "THB", label: "Thai baht" },
  { value: "VND", label: "Vietnamese dong" },
  { value: "AUD", label: "Australian dollar" },
  { value: "NZD", label: "New Zealand dollar" },
  { value: "CAD", label: "Canadian dollar" },
  { value: "MXN", label: "Mexican peso" },
  { value: "BRL", label: "Brazilian real" },
  { value: "ARS", label: "Argentine peso" },
  { value: "CLP", label: "Chilean peso" },
  { value: "COP", label: "Colombian peso" },
  { value: "PEN", label: "Peruvian sol" },
  { value: "UYU", label: "Uruguayan peso" },
  { value: "CHF", label: "Swiss franc" },
  { value: "SEK", label: "Swedish krona" },
  { value: "NOK", label: "Norwegian krone" },
  { value: "DKK", label: "Danish krone" },
  { value: "PLN", label: "Polish zloty" },
  { value: "CZK", label: "Czech koruna" },
  { value: "HUF", label: "Hungarian forint" },
  { value: "RON", label: "Romanian leu" },
  { value: "RUB", label: "Russian ruble" },
  { value: "ZAR", label: "South African rand" },
  { value: "NGN", label: "Nigerian naira" },
  { value: "MAD", label: "Moroccan dirham" },
  { value: "BTC", label: "Bitcoin" },
];

const styles = new Map<string, Intl.NumberFormatOptions>([
  ["number", { useGrouping: false }],
  ["commas", {}],
  ["percent", {}],
]);

/** Making a formatter takes longer than formatting a thousand numbers with it. */
const formatters = new Map<string, Intl.NumberFormat | null>();

function formatterFor(format: string, decimals: number | undefined): Intl.NumberFormat | null {
  const key = `${format} ${decimals}`;
  const known = formatters.get(key);
  if (known !== undefined) return known;
  const style = styles.get(format) ?? { style: "currency", currency: format };
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals };
  let formatter: Intl.NumberFormat | null = null;
  try {
    formatter = new Intl.NumberFormat(undefined, { ...style, ...digits });
  } catch {
    // What is stored is no currency: the number shows without one.
  }
  formatters.set(key, formatter);
  return formatter;
}

/** A number as its property shows it, in the device's region. */
export function formatColumnNumber(value: number, settings: NumberDisplay = {}): string {
  const { format = "number", decimals } = settings;
  const formatter = format === "number" && decimals === undefined ? null : formatterFor(format, decimals);
  const text = formatter?.format(value) ?? String(value);
  return format === "percent" ? `${text}%` : text;
}

/** Whether the settings change how a number shows. */
export function hasNumberDisplay(settings: NumberDisplay = {}): boolean {
  const { format = "number", decimals, showAs = "number" } = settings;
  return format !== "number" || decimals !== undefined || showAs !== "number";
}

/** How far a number fills its bar or ring, from 0 to 1. */
export function numberFraction(value: number, settings: NumberDisplay = {}): number {
  const { divideBy = 0 } = settings;
  const fraction = value / (divideBy > 0 ? divideBy : 100);
  return Number.isFinite(fraction) ? Math.min(1, Math.max(0, fraction)) : 0;
}
