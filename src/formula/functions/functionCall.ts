import type { FormulaBudget } from "../formulaBudget.ts";
import type { FormulaValue } from "../formulaValue.ts";
import { coerceDate, coerceList, coerceNumber } from "../values/coercion.ts";
import { valueToText } from "../values/valueToText.ts";

/** Steps of a formula that take the time of reading a date from a text. */
export const dateSteps = 16;

/** A function whose arguments are all evaluated before it runs. */
export interface FormulaFunction {
  /** How many arguments a call must have; further ones are optional. */
  needs: number;
  run(call: FunctionCall): FormulaValue;
}

/** The arguments of one call, each read as the function wants it; one that was not given is empty. */
export class FunctionCall {
  constructor(
    readonly name: string,
    /** Where the function's name stands in the formula. */
    readonly at: number,
    readonly values: readonly FormulaValue[],
    readonly rowId: string,
    readonly budget: FormulaBudget,
  ) {}

  has(index: number): boolean {
    return index < this.values.length;
  }

  /** An argument as it is, for functions that only glance at it. */
  value(index: number): FormulaValue {
    return this.values[index] ?? null;
  }

  /** An argument that the function goes through, which takes longer the larger it is. */
  wholeValue(index: number): FormulaValue {
    const value = this.value(index);
    this.budget.spendOn(value);
    return value;
  }

  text(index: number): string {
    return valueToText(this.wholeValue(index));
  }

  number(index: number): number {
    const value = this.wholeValue(index);
    return typeof value === "number" ? value : coerceNumber(value, `${this.name}()`);
  }

  /** A position or count: cut toward zero, and 0 where the number is none. */
  position(index: number): number {
    return Math.trunc(this.number(index)) || 0;
  }

  date(index: number): Date {
    const value = this.wholeValue(index);
    if (typeof value === "string") this.budget.spend(dateSteps);
    return coerceDate(value);
  }

  list(index: number): readonly FormulaValue[] {
    return coerceList(this.wholeValue(index));
  }

  /** Whether a text holds another. Looking for a long one can take as long again for each of its characters. */
  holds(text: string, wanted: string): boolean {
    this.spendOnSearch(text, wanted);
    return text.includes(wanted);
  }

  spendOnSearch(text: string, wanted: string): void {
    this.budget.spendOnText((text.length * wanted.length) / 128);
  }
}
