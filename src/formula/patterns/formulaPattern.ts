import type { FormulaBudget } from "../formulaBudget.ts";
import { FormulaError, quoted, tooComplex } from "../formulaValue.ts";
import { rememberByText } from "../rememberByText.ts";
import { compilePattern, type Program } from "./compilePattern.ts";
import { type PatternMatch, PatternSearch } from "./matchPattern.ts";
import { type ParsedPattern, parsePattern } from "./parsePattern.ts";

/** More than anybody writes, and little enough to be read at once. */
const longestPattern = 5_000;

export interface FormulaPattern {
  program: Program;
  names: ParsedPattern["names"];
}

/** Steps of a formula that take the time of reading a pattern: any one, and each of its characters. */
const readingSteps = 100;
const readingStepsEach = 8;

/** The platform's own engine says whether it is a regular expression. */
const knownPattern = rememberByText((source): FormulaPattern => {
  if (source.length > longestPattern) throw tooComplex();
  try {
    new RegExp(source);
    const { tree, groups, names } = parsePattern(source);
    return { program: compilePattern(tree, groups), names };
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    throw new FormulaError(`${quoted(source)} is not a valid pattern`);
  }
});

export function readPattern(source: string, budget: FormulaBudget): FormulaPattern {
  return knownPattern(source, () => budget.spend(readingSteps + source.length * readingStepsEach));
}

/** The matches of a pattern one after the other; behind an empty one the search goes on a character later. */
export function* matches(
  pattern: FormulaPattern,
  text: string,
  budget: FormulaBudget,
): Generator<PatternMatch> {
  const search = new PatternSearch(pattern.program, text, budget);
  let match = search.find(0);
  while (match) {
    yield match;
    match = search.find(match.end > match.start ? match.end : match.end + 1);
  }
}
