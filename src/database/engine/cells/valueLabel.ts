import { type FormulaValue, isList } from "../../../formula/formulaValue.ts";
import { valueToText } from "../../../formula/values/valueToText.ts";
import { plainNumberText } from "./numberFormat.ts";

/** A computed value as people of the country read it. Formulas themselves always write numbers with a point. */
export function valueLabel(value: FormulaValue): string {
  if (isList(value)) return value.map(valueLabel).join(", ");
  const text = valueToText(value);
  return typeof value === "number" ? plainNumberText(text) : text;
}
