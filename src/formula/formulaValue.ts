import { FormulaError } from "../model/properties/formulaError.ts";

export { FormulaError };

/** What formulas compute and what a cell's computed value is; null is empty. Never changed in place. */
export type FormulaValue = null | number | string | boolean | Date | readonly FormulaValue[];

/** A text within a message: of one that fills pages, its beginning. */
export function quoted(text: string): string {
  return `“${text.length > 100 ? `${text.slice(0, 100)}…` : text}”`;
}

/** The sentence for every formula that asks for more than a device should spend on it. */
export const tooComplex = () => new FormulaError("This formula is too complex to finish");

export function isDate(value: unknown): value is Date {
  return value instanceof Date;
}

/** `Array.isArray` that knows the lists of formulas, which are never changed in place. */
export function isList(value: unknown): value is readonly FormulaValue[] {
  return Array.isArray(value);
}

/** What a value counts for in a condition. */
export function isTruthy(value: FormulaValue): boolean {
  return isList(value) ? value.length > 0 : Boolean(value);
}

/** Whether `empty()` holds: unlike the engine's blank values, false and 0 count as empty too. */
export function isEmptyValue(value: FormulaValue): boolean {
  return !isTruthy(value);
}

/** The kind of a value, in the word that the formula editor shows. */
export function formulaResultType(value: FormulaValue): string {
  if (value === null) return "empty";
  if (isList(value)) return "list";
  if (isDate(value)) return "date";
  if (typeof value === "boolean") return "checkbox";
  return typeof value === "number" ? "number" : "text";
}
