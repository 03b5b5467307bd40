import { evaluateFormula } from "./evaluateFormula.ts";
import { FormulaError, type FormulaValue } from "./formulaValue.ts";

const row = new Map<string, FormulaValue>([
  ["Price", 12.5],
  ["Name", "Chair"],
  ["Empty", null],
]);

/** What a formula gives for one small row; a failure as "! message @place". */
export function outcome(formula: string): unknown {
  try {
    return evaluateFormula(formula, { rowId: "row_1", prop: (name) => row.get(name) ?? null });
  } catch (error) {
    if (!(error instanceof FormulaError)) throw error;
    return error.position === undefined ? `! ${error.message}` : `! ${error.message} @${error.position}`;
  }
}
