import { type FormulaValue, isDate, isList } from "../formulaValue.ts";
import { coerceList } from "../values/coercion.ts";
import { valuesEqual } from "../values/comparison.ts";
import { valueSize } from "../values/valueSize.ts";
import type { FormulaFunction, FunctionCall } from "./functionCall.ts";

/** The items of a list without later repeats. */
function unique(call: FunctionCall): FormulaValue[] {
  const seen = new Set<unknown>();
  const lists: (readonly FormulaValue[])[] = [];
  return call.list(0).filter((item) => {
    if (isList(item)) {
      // Only lists must be compared one by one.
      call.budget.spendOnPieces(lists.length * valueSize(item));
      const isNew = !lists.some((list) => valuesEqual(list, item));
      if (isNew) lists.push(item);
      return isNew;
    }
    // What is not a number equals nothing, not even itself.
    if (Number.isNaN(isDate(item) ? item.getTime() : item)) return true;
    const key = isDate(item) ? `date ${item.getTime()}` : typeof item === "string" ? `text ${item}` : item;
    const isNew = !seen.has(key);
    seen.add(key);
    return isNew;
  });
}

/** The items or, for anything but a list, the characters of its text. */
function sequence(call: FunctionCall): readonly FormulaValue[] | string {
  const value = call.value(0);
  return isList(value) ? value : call.text(0);
}

/** The list for functions that look at one end of it. */
const unreadList = (call: FunctionCall) => coerceList(call.value(0));

export const listFunctions: Record<string, FormulaFunction> = {
  at: {
    needs: 2,
    run: (call) => sequence(call).at(call.position(1)) ?? null,
  },
  first: { needs: 1, run: (call) => unreadList(call)[0] ?? null },
  last: { needs: 1, run: (call) => unreadList(call).at(-1) ?? null },
  slice: {
    needs: 2,
    run: (call) => sequence(call).slice(call.position(1), call.has(2) ? call.position(2) : undefined),
  },
  reverse: {
    needs: 1,
    run(call) {
      const value = call.wholeValue(0);
      if (isList(value)) return value.toReversed();
      const text = call.text(0);
      call.budget.spendOnPieces(text.length);
      return text.split("").reverse().join("");
    },
  },
  unique: { needs: 1, run: unique },
  includes: {
    needs: 2,
    run(call) {
      const value = call.wholeValue(0);
      if (isList(value)) return value.some((item) => valuesEqual(item, call.value(1)));
      return call.holds(call.text(0), call.text(1));
    },
  },
  flat: { needs: 1, run: (call) => call.list(0).flat() },
  count: { needs: 1, run: (call) => unreadList(call).length },
};
