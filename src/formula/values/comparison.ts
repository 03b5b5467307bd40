import { type FormulaValue, isDate, isList } from "../formulaValue.ts";
import { coerceNumber } from "./coercion.ts";

/** Equal kind and value: the number 1 and the text "1" differ. */
export function valuesEqual(a: FormulaValue, b: FormulaValue): boolean {
  if (isDate(a) && isDate(b)) return a.getTime() === b.getTime();
  if (!isList(a) || !isList(b)) return a === b;
  return a.length === b.length && a.every((item, index) => valuesEqual(item, b[index] ?? null));
}

const collator = new Intl.Collator();

/** Negative when `a` comes first. Texts follow the person's language, everything else counts as numbers. */
export function compareValues(a: FormulaValue, b: FormulaValue): number {
  if (typeof a === "string" && typeof b === "string") return collator.compare(a, b);
  return coerceNumber(a) - coerceNumber(b);
}
