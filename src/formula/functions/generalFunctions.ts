/*
 * Offers functions that take values of any kind. `not` and `empty` only glance at their argument
 * and charge nothing for its size.
 */
import { isEmptyValue, isList, isTruthy } from "../formulaValue.ts";
import { valuesEqual } from "../values/comparison.ts";
import type { FormulaFunction } from "./functionCall.ts";

export const generalFunctions: Record<string, FormulaFunction> = {
  not: { needs: 1, run: (call) => !isTruthy(call.value(0)) },
  empty: { needs: 0, run: (call) => isEmptyValue(call.value(0)) },
  length: {
    needs: 1,
    run(call) {
      // Counting a list's items costs nothing extra. Anything else is measured as text, so 12.5
      // has length 4.
      const value = call.value(0);
      return isList(value) ? value.length : call.text(0).length;
    },
  },
  format: { needs: 1, run: (call) => call.text(0) },
  toText: { needs: 1, run: (call) => call.text(0) },
  equal: { needs: 2, run: (call) => valuesEqual(call.wholeValue(0), call.wholeValue(1)) },
  unequal: { needs: 2, run: (call) => !valuesEqual(call.wholeValue(0), call.wholeValue(1)) },
  id: { needs: 0, run: (call) => call.rowId },
};
