import { type FormulaValue, formulaResultType } from "../formulaValue.ts";
import { parseFormula } from "../syntax/parseFormula.ts";
import { valueToText } from "../values/valueToText.ts";

/** What the editor says about the formula being written; all but an invalid one can be saved. */
export type FormulaStatus =
  | { state: "empty" }
  | { state: "invalid"; message: string }
  /** `preview` is the value as text, absent where there is no row to compute it for. */
  | { state: "valid"; type: string; preview?: string };

/** Checks a formula while it is written. `computePreview` gives its value for a row, if there is one. */
export function checkFormula(text: string, computePreview?: () => FormulaValue): FormulaStatus {
  if (text.trim() === "") return { state: "empty" };
  try {
    parseFormula(text);
    if (!computePreview) return { state: "valid", type: "unknown" };
    const value = computePreview();
    return { state: "valid", type: formulaResultType(value), preview: valueToText(value) };
  } catch (error) {
    return { state: "invalid", message: error instanceof Error ? error.message : String(error) };
  }
}
