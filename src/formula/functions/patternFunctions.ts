/*
 * Lets formulas test, collect and replace what a regular expression finds, with the text as first
 * argument and the pattern as second.
 */
import { matches, readPattern } from "../patterns/formulaPattern.ts";
import { replaceMatches } from "../patterns/replaceMatches.ts";
import type { FormulaFunction, FunctionCall } from "./functionCall.ts";

const pattern = (call: FunctionCall) => readPattern(call.text(1), call.budget);

/**
 * The pattern is read at once, but searching waits until a match is asked for, so `test` stops at
 * the first.
 */
const found = (call: FunctionCall) => matches(pattern(call), call.text(0), call.budget);

const replacing = (all: boolean): FormulaFunction => ({
  needs: 3,
  run: (call) => replaceMatches(call.text(0), pattern(call), call.text(2), call.budget, all),
});

/** The functions that search by regular expressions. */
export const patternFunctions: Record<string, FormulaFunction> = {
  test: { needs: 2, run: (call) => !found(call).next().done },
  match: { needs: 2, run: (call) => Array.from(found(call), ({ groups }) => groups[0] ?? "") },
  replace: replacing(false),
  replaceAll: replacing(true),
};
