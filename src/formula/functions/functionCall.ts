import type { FormulaBudget } from "../formulaBudget.ts";
import type { FormulaValue } from "../formulaValue.ts";
import { coerceDate, coerceList, coerceNumber } from "../values/coercion.ts";
import { valueToText } from "../values/valueToText.ts";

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

  value(index: number): FormulaValue {
    return this.values[index] ?? null;
  }

  text(index: number): string {
    return valueToText(this.value(index));
  }

  number(index: number): number {
    return coerceNumber(this.value(index), `${this.name}()`);
  }

  /** A position or count: cut toward zero, and 0 where the number is none. */
  position(index: number): number {
    return Math.trunc(this.number(index)) || 0;
  }

  date(index: number): Date {
    return coerceDate(this.value(index));
  }

  list(index: number): readonly FormulaValue[] {
    return coerceList(this.value(index));
  }
}
