import { formatDatePattern } from "../dates/formatDatePattern.ts";
import { type FormulaValue, isDate, isList } from "../formulaValue.ts";
import { numberToText } from "./numberToText.ts";

/** A value as the text that cells, search, filters and exports show. */
export function valueToText(value: FormulaValue): string {
  if (typeof value === "string") return value;
  if (value === null) return "";
  if (typeof value === "number") return numberToText(value);
  if (isList(value)) return value.map(valueToText).join(", ");
  return isDate(value) ? formatDatePattern(value, "MMM D, YYYY") : String(value);
}
