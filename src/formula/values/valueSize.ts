import { type FormulaValue, isList, tooComplex } from "../formulaValue.ts";

/** How long a text may become, and with its items' texts a list. */
export const largestValue = 1_000_000;
const deepestList = 100;

interface ListSize {
  size: number;
  depth: number;
}

/** Measuring a smaller list anew is faster than remembering its size. */
const smallList = 100;

/** Lists never change, and one list may stand in another many times: each is measured once. */
const listSizes = new WeakMap<object, ListSize>();

function listSize(list: readonly FormulaValue[]): ListSize {
  const known = listSizes.get(list);
  if (known) return known;
  let size = 0;
  let depth = 1;
  for (const item of list) {
    if (isList(item)) {
      const inner = listSize(item);
      size += inner.size;
      depth = Math.max(depth, inner.depth + 1);
    } else size += valueSize(item);
    // What separates the items when the list is read as a text.
    size += 2;
  }
  if (size > smallList) listSizes.set(list, { size, depth });
  return { size, depth };
}

/** About as many characters as the value's text has: what copying, comparing or showing it costs. */
export function valueSize(value: FormulaValue): number {
  if (typeof value === "string") return value.length;
  if (isList(value)) return listSize(value).size;
  return 10;
}

/** Hands a computed value on, unless it outgrows what a device can hold and show. */
export function boundedValue<Value extends FormulaValue>(value: Value): Value {
  if (typeof value === "string" ? value.length > largestValue : isList(value) && isTooLarge(value)) {
    throw tooComplex();
  }
  return value;
}

function isTooLarge(list: readonly FormulaValue[]): boolean {
  const { size, depth } = listSize(list);
  return size > largestValue || depth > deepestList;
}
