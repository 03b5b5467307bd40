import { FormulaError } from "./formulaValue.ts";

/** How many steps a formula may take, with all formulas it reads. */
const mostSteps = 200_000;
/** How deep evaluation may nest over all formulas that read one another. */
const deepestNesting = 1_000;
/** Characters and list items that a function handles in the time of one step. */
const sizePerStep = 64;

/** The sentence for every formula that asks for more than a device should spend on it. */
export const tooComplex = () => new FormulaError("This formula is too complex to finish");

/**
 * What computing one cell may cost, whatever its formula says. Formulas that read one another share one
 * budget, since each reading the one before it twice would double the work with every formula.
 */
export class FormulaBudget {
  #steps = 0;
  #nesting = 0;

  /** What has been spent so far, in steps of some ten nanoseconds. */
  get steps(): number {
    return this.#steps;
  }

  spend(steps = 1): void {
    this.#steps += steps;
    if (this.#steps > mostSteps) throw tooComplex();
  }

  /** Spends what handling so many characters or list items takes; a few cost nothing. */
  spendOnSize(size: number): void {
    if (size >= sizePerStep) this.spend(Math.floor(size / sizePerStep));
  }

  /** Runs what calls itself up to `depth` times; the caller's own nesting counts as well. */
  nest<Result>(depth: number, run: () => Result): Result {
    if (this.#nesting + depth > deepestNesting) throw tooComplex();
    this.#nesting += depth;
    try {
      return run();
    } finally {
      this.#nesting -= depth;
    }
  }
}
