import { parseDateText } from "../dates/parseDateText.ts";
import { FormulaError, type FormulaValue, isDate, isList } from "../formulaValue.ts";

/** "1,234.5" and "12,34,567": commas between groups of digits. "12,50" is no number, and no 1250 either. */
const grouped = /^\s*[+-]?[1-9]\d{0,2}(?:,\d{2,3})*,\d{3}(?!\d)[^,]*$/;

/** The value as a number; null when it does not read as one. */
export function readNumber(value: FormulaValue): number | null {
  if (typeof value === "number") return value;
  if (isDate(value)) return value.getTime();
  if (isList(value)) return null;
  const number = Number(typeof value === "string" && grouped.test(value) ? value.replaceAll(",", "") : value);
  return Number.isNaN(number) ? null : number;
}

/** The value as a number; `what` names in the error who asked for one. */
export function coerceNumber(value: FormulaValue, what = "value"): number {
  const number = readNumber(value);
  if (number === null) throw new FormulaError(`Expected a number for ${what}`);
  return number;
}

export function coerceDate(value: FormulaValue): Date {
  if (isDate(value)) return value;
  if (typeof value === "number") return new Date(value);
  const date = typeof value === "string" ? parseDateText(value) : null;
  if (!date) throw new FormulaError("Expected a date");
  return date;
}

/** A list as it is, nothing as the empty list, anything else as a list of one. */
export function coerceList(value: FormulaValue): readonly FormulaValue[] {
  if (isList(value)) return value;
  return value === null || value === "" ? [] : [value];
}
