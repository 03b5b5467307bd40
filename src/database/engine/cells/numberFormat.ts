import type { CellValue, NumberDisplay } from "../../../model/records.ts";
import { regionOf } from "../reading/region.ts";
import { plainCellText } from "./cellValues.ts";
import type { Choice } from "./currencies.ts";

export const numberFormats: readonly Choice[] = [
  { value: "number", label: "Number" },
  { value: "commas", label: "Number with commas" },
  { value: "percent", label: "Percent" },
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

/** The plain digits of a number with the decimal sign of the region, as `readNumber` reads it there. */
export function plainNumberText(value: CellValue | undefined, { decimals } = regionOf()): string {
  const text = plainCellText(value);
  return Number.isNaN(Number(text)) ? text : text.replace(".", decimals);
}

/** A number as its property shows it, in the device's region. */
export function formatColumnNumber(value: number, settings: NumberDisplay = {}): string {
  const { format = "number", decimals } = settings;
  const formatter = format === "number" && decimals === undefined ? null : formatterFor(format, decimals);
  const text = formatter?.format(value) ?? plainNumberText(value);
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
