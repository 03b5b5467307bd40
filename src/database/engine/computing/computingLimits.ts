import { FormulaBudget } from "../../../formula/formulaBudget.ts";
import { tooComplex } from "../../../formula/formulaValue.ts";

/** The steps of all formulas together before those that take many are refused: about half a second. */
const mostSteps = 4_000_000;
/** What each cell may take in any case, so that a heavy formula does not stop the others. */
const fewestSteps = 500;

/** Keeps the computing of many cells, which may lead from one to the next, to a short time in all. */
export class ComputingLimits {
  #stepsLeft = mostSteps;
  #depth = 0;

  /** Whether a cell is being computed for another one. */
  get isNested(): boolean {
    return this.#depth > 0;
  }

  /** Runs the computing of one cell with what is left for it. */
  run<Result>(compute: (budget: FormulaBudget) => Result): Result {
    const budget = new FormulaBudget(fewestSteps + Math.floor(this.#stepsLeft / 20));
    this.#depth++;
    try {
      return budget.nest(this.#depth, () => compute(budget));
    } catch (error) {
      // The stack ended: how much of it the caller had used before is not known.
      if (error instanceof RangeError) throw tooComplex();
      throw error;
    } finally {
      this.#depth--;
      this.#stepsLeft = Math.max(0, this.#stepsLeft - budget.steps);
    }
  }
}
