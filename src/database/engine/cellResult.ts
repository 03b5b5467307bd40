import type { FormulaValue } from "../../formula/formulaValue.ts";

/** The computed value of one cell; a failure is the sentence that the cell shows in place of a value. */
export interface CellResult {
  value: FormulaValue;
  error?: string;
}
