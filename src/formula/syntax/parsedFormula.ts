import { FormulaError } from "../formulaValue.ts";
import { parseFormula } from "./parseFormula.ts";
import type { FormulaNode } from "./syntaxTree.ts";

/** More formulas than the databases on screen have. */
const mostKept = 500;
const parsed = new Map<string, FormulaNode | FormulaError>();

/** The tree of a formula, parsed once for all rows that use it; faults are remembered too. */
export function parsedFormula(text: string): FormulaNode {
  let result = parsed.get(text);
  if (result === undefined) {
    result = parseOrFail(text);
    if (parsed.size >= mostKept) parsed.clear();
    parsed.set(text, result);
  }
  if (result instanceof FormulaError) throw result;
  return result;
}

function parseOrFail(text: string): FormulaNode | FormulaError {
  try {
    return parseFormula(text);
  } catch (error) {
    if (error instanceof FormulaError) return error;
    throw error;
  }
}
