import { type FormulaValue, isList } from "../../../formula/formulaValue.ts";

/** Whether a computed value counts as none; false and 0 are values. */
export function isBlankValue(value: FormulaValue): boolean {
  return value === null || value === "" || (isList(value) && value.length === 0);
}
