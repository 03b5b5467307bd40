import { formatDatePattern } from "../../../formula/dates/formatDatePattern.ts";
import { type FormulaValue, isDate, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import type { Column } from "../../../model/records.ts";
import { plainNumberText } from "./numberFormat.ts";

/**
 * The value of a cell as programs read it. What people wrote keeps all its digits and its time of day; only computing
 * leaves digits that nobody means.
 */
export function cellValueText({ type }: Column, value: FormulaValue): string {
  if (type === "number" && typeof value === "number") return String(value);
  if (type === "date" && isDate(value) && value.getHours() + value.getMinutes() > 0)
    return formatDatePattern(value, "MMM D, YYYY H:mm");
  return valueToText(value);
}

/** A value, that of a cell if need be, as people of the country read it. Formulas themselves always write numbers with a point. */
export function valueLabel(value: FormulaValue, column?: Column): string {
  if (isList(value)) return value.map((item) => valueLabel(item)).join(", ");
  const text = column ? cellValueText(column, value) : valueToText(value);
  return typeof value === "number" ? plainNumberText(text) : text;
}
