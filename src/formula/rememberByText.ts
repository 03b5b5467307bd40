import { FormulaError } from "./formulaValue.ts";

/** How much text the results of one function are kept for; a tree takes a hundred times its text. */
const mostText = 200_000;
/** Even short texts cost the memory of an entry. */
const entrySize = 100;

/**
 * Reads each text once for all rows: gives the function with its results remembered, faults included.
 * When too many have come together it starts anew. `payFirst` runs before a text is read that is not known.
 */
export function rememberByText<Result>(
  read: (text: string) => Result,
): (text: string, payFirst?: () => void) => Result {
  const known = new Map<string, { result: Result } | { fault: FormulaError }>();
  let size = 0;

  function readOrFail(text: string) {
    try {
      return { result: read(text) };
    } catch (error) {
      if (error instanceof FormulaError) return { fault: error };
      throw error;
    }
  }

  return (text, payFirst) => {
    let outcome = known.get(text);
    if (!outcome) {
      payFirst?.();
      outcome = readOrFail(text);
      size += text.length + entrySize;
      if (size > mostText) {
        known.clear();
        size = text.length + entrySize;
      }
      known.set(text, outcome);
    }
    if ("fault" in outcome) throw outcome.fault;
    return outcome.result;
  };
}
