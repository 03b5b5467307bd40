/*
 * Supplies the arithmetic and number functions of formulas as a table of entries, each with the
 * arguments it needs and a `run` that computes the result. Small factories wrap plain
 * computations, so these never see the call: one or two arguments are read as numbers, or all
 * arguments are gathered into one list. Aggregates built on that list give null when it is empty,
 * but `sum` gives 0.
 */
import type { FormulaValue } from "../formulaValue.ts";
import { coerceList, coerceNumber, readNumber } from "../values/coercion.ts";
import { formatNumber } from "./formatNumber.ts";
import type { FormulaFunction, FunctionCall } from "./functionCall.ts";

/** The numbers among all arguments and the items of lists; what is empty does not count. */
function numericArguments(call: FunctionCall): number[] {
  // Paid before the lists are walked, so a spent budget stops the work early.
  call.budget.spendOn(call.values);
  // Empty items leave before conversion so that they don't weigh on counts: 2, null and 4 have the
  // mean 6 / 2 = 3.
  return call.values
    .flatMap<FormulaValue>(coerceList)
    .filter((item) => item !== null && item !== "")
    .map((item) => coerceNumber(item));
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

function median(numbers: readonly number[]): number {
  // A typed array sorts by value, where a plain array would put 10 before 9; the copy also leaves
  // the caller's list alone.
  const sorted = Float64Array.from(numbers).sort();
  const middle = sorted.length >> 1;
  const upper = sorted[middle] ?? Number.NaN;
  // Numbers that are none are sorted to the end, where the middle would miss them.
  if (Number.isNaN(sorted.at(-1))) return Number.NaN;
  // For 1, 2, 3, 4 `middle` is 2, so `upper` is 3 and the result (2 + 3) / 2 = 2.5.
  return sorted.length % 2 === 1 ? upper : ((sorted[middle - 1] ?? upper) + upper) / 2;
}

/** A function over all numbers given, null when there are none. */
const overNumbers = (compute: (numbers: readonly number[]) => number): FormulaFunction => ({
  needs: 0,
  run(call) {
    const numbers = numericArguments(call);
    return numbers.length > 0 ? compute(numbers) : null;
  },
});

const ofOneNumber = (compute: (number: number) => number): FormulaFunction => ({
  needs: 1,
  run: (call) => compute(call.number(0)),
});

const ofTwoNumbers = (compute: (a: number, b: number) => number): FormulaFunction => ({
  needs: 2,
  run: (call) => compute(call.number(0), call.number(1)),
});

/** Halves go up, also below zero: 2.5 gives 3 and -2.5 gives -2. */
function round(number: number, places: number): number {
  const factor = 10 ** places;
  // With one place, 1.25 becomes 12.5, then 13, then 1.3; -1.25 ends as -1.2.
  return Math.round(number * factor) / factor;
}

export const numberFunctions: Record<string, FormulaFunction> = {
  add: {
    needs: 2,
    run(call) {
      // One string is enough to join both as texts, so "1" and 2 are not summed to 3.
      const isText = typeof call.value(0) === "string" || typeof call.value(1) === "string";
      return isText ? call.text(0) + call.text(1) : call.number(0) + call.number(1);
    },
  },
  subtract: ofTwoNumbers((a, b) => a - b),
  multiply: ofTwoNumbers((a, b) => a * b),
  divide: {
    needs: 2,
    run(call) {
      const divisor = call.number(1);
      // Null instead of the platform's Infinity or NaN; -0 counts as zero too.
      return divisor === 0 ? null : call.number(0) / divisor;
    },
  },
  mod: ofTwoNumbers((a, b) => a % b),
  pow: ofTwoNumbers((base, exponent) => base ** exponent),
  // Spread over the arguments of Math.min, a long list would exhaust the stack.
  min: overNumbers((numbers) => numbers.reduce((least, number) => Math.min(least, number))),
  max: overNumbers((numbers) => numbers.reduce((most, number) => Math.max(most, number))),
  sum: { needs: 0, run: (call) => sum(numericArguments(call)) },
  mean: overNumbers((numbers) => sum(numbers) / numbers.length),
  median: overNumbers(median),
  abs: ofOneNumber(Math.abs),
  round: { needs: 1, run: (call) => round(call.number(0), call.position(1)) },
  ceil: ofOneNumber(Math.ceil),
  floor: ofOneNumber(Math.floor),
  sqrt: ofOneNumber(Math.sqrt),
  cbrt: ofOneNumber(Math.cbrt),
  exp: ofOneNumber(Math.exp),
  ln: ofOneNumber(Math.log),
  log10: ofOneNumber(Math.log10),
  log2: ofOneNumber(Math.log2),
  sign: ofOneNumber(Math.sign),
  pi: { needs: 0, run: () => Math.PI },
  e: { needs: 0, run: () => Math.E },
  toNumber: { needs: 1, run: (call) => readNumber(call.wholeValue(0)) },
  formatNumber: {
    needs: 1,
    run: (call) => formatNumber(call.number(0), call.text(1), call.has(2) ? call.number(2) : undefined),
  },
};
