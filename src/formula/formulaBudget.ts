import { type FormulaValue, isList, tooComplex } from "./formulaValue.ts";
import { valueSize } from "./values/valueSize.ts";

/** How many steps a formula may take, with all formulas it reads. */
const mostSteps = 200_000;
/** How deep evaluation may nest over all formulas that read one another. */
const deepestNesting = 400;
/** Characters that a function handles in the time of one step: of a whole text, and of one in pieces. */
const textPerStep = 16;
const piecesPerStep = 8;

/**
 * What computing one cell may cost, whatever its formula says. Formulas that read one another share one
 * budget, since each reading the one before it twice would double the work with every formula.
 */
export class FormulaBudget {
  readonly #mostSteps: number;
  #steps = 0;
  #nesting = 0;

  /** Who computes many cells at once can give each only what is left of a limit for all. */
  constructor(steps = mostSteps) {
    this.#mostSteps = Math.min(steps, mostSteps);
  }

  /** What has been spent so far. A step takes some ten nanoseconds, all steps together some milliseconds. */
  get steps(): number {
    return this.#steps;
  }

  spend(steps = 1): void {
    this.#steps += steps;
    if (this.#steps > this.#mostSteps) throw tooComplex();
  }

  /** Spends what going through a value takes; for all but long texts and lists that is nothing. */
  spendOn(value: FormulaValue): void {
    if (typeof value === "string") this.spendOnText(value.length);
    else if (isList(value)) this.spendOnPieces(valueSize(value));
  }

  /** Spends what going through a text of this length takes. */
  spendOnText(length: number): void {
    if (length >= textPerStep) this.spend(Math.floor(length / textPerStep));
  }

  /** Spends what taking a text of this length apart, or putting it together, takes. */
  spendOnPieces(length: number): void {
    this.spend(Math.floor(length / piecesPerStep));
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
