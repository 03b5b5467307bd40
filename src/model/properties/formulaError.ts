/** The one error of the formula language: its message is a sentence for the person who wrote the formula. */
export class FormulaError extends Error {
  /** Where in the text the fault lies, in UTF-16 code units; absent when no one place is at fault. */
  readonly position: number | undefined;

  constructor(message: string, position?: number) {
    super(message);
    this.name = "FormulaError";
    this.position = position;
  }
}
