/*
 * Feeds the evaluator formulas that would cost far too much and checks that each ends in a
 * FormulaError with the right message instead of running on. Generated formulas then check that
 * any mix of functions gives either a value that can be shown or such an error. The last tests set
 * the price of single steps and follow one budget through formulas that read one another.
 */
import fc from "fast-check";
import { describe, expect, test } from "vitest";
import { evaluateFormula, type FormulaContext } from "./evaluateFormula.ts";
import { FormulaBudget } from "./formulaBudget.ts";
import { FormulaError, type FormulaValue } from "./formulaValue.ts";
import { knownFormulaFunctions } from "./functions/formulaFunctions.ts";
import { valueToText } from "./values/valueToText.ts";

/**
 * `context` gives this text for every property name. Going through it whole takes 1,000,000 / 16 =
 * 62,500 steps, so the fourth time breaks the limit of 200,000.
 */
const longText = "x".repeat(1_000_000);
const context: FormulaContext = { prop: () => longText };

/** A formula that binds `a` again and again, each time to what is made of the one before. */
const again = (first: string, next: string, times = 60) =>
  `let(a, ${first}, ${`a, ${next}, `.repeat(times)}a)`;
/** An expression for each of many letters. */
const often = (expression: string) => `map(split(repeat("a", 9999), ""), ${expression})`;

/**
 * Must stay word for word what `tooComplex()` in formulaValue.ts says, because the table below
 * compares whole messages.
 */
const tooComplex = "This formula is too complex to finish";
const tooDeep = "This formula is nested too deeply";

/**
 * The groups differ in what would run out. Doubling 'x' 60 times asks for 2^60 characters, and
 * `often` within `often` for 9,999 * 9,999 evaluations. Titles are cut to 70 characters, as one
 * formula has ten million.
 */
const hostileFormulas = [
  // Sizes
  ["repeat(repeat('x', 10000), 10000)", tooComplex],
  [again("'x'", "a + a"), tooComplex],
  [again("[1]", "a + a"), tooComplex],
  [again("[1, 1]", "[a, a]"), tooComplex],
  [again("[1]", "[a]", 9000), tooComplex],
  [again("'xx'", "concat(a, a, a, a, a, a, a, a, a, a)"), tooComplex],
  ["join(split(prop('Long'), ''), prop('Long'))", tooComplex],
  ["replaceAll(prop('Long'), '', prop('Long'))", tooComplex],
  ["replaceAll(prop('Long'), 'x', '$`')", tooComplex],
  ["replaceAll(prop('Long'), '(y)?', repeat('$1', 10000))", tooComplex],
  ["padStart('x', 10 ^ 400, 'ab')", tooComplex],
  [often("padStart('x', 900000, 'ab')"), tooComplex],
  // Steps
  [often(often("1")), tooComplex],
  [often("upper(prop('Long'))"), tooComplex],
  [often("reverse(prop('Long')) == prop('Long')"), tooComplex],
  [often("contains(prop('Long'), repeat('x', 5000) + 'y' + repeat('x', 4000))"), tooComplex],
  [often("formatDate(now(), repeat('[', 10000))"), tooComplex],
  [`let(list, ${often("index")}, map(list, sum(list)))`, tooComplex],
  [`unique(${often("[index]")})`, tooComplex],
  // Patterns
  [often("test('a', repeat('a', 4900) + index)"), tooComplex],
  ["test(repeat('a', 28) + 'b', '^(a+)+$')", tooComplex],
  ["test(repeat('a', 9999), 'a*a*a*a*a*b')", tooComplex],
  ["test(repeat('a', 40), repeat('(a|a)', 40) + 'b')", tooComplex],
  ["test('a', '(){1000000000}b')", tooComplex],
  ["test(prop('Long'), '(?=(x*))\\\\1y')", tooComplex],
  ["test('a', repeat('(', 2000) + repeat(')', 2000))", tooComplex],
  // Nesting
  [`1${" + 1".repeat(20_000)}`, tooDeep],
  [`x${".f".repeat(40_000)}`, tooDeep],
  ["(".repeat(90_000), tooDeep],
  ["-".repeat(90_000), tooDeep],
  ["true ? ".repeat(10_000), tooDeep],
  ["1 ^ ".repeat(20_000), tooDeep],
  ["1".repeat(10_000_000), "This formula is too long"],
].map(([formula = "", message]) => ({ formula, message, title: formula.slice(0, 70) }));

/** Each would run for minutes or take all memory; the time limit of the test is the proof that none does. */
test.each(hostileFormulas)(
  "$title … ends in a message",
  ({ formula, message }) => {
    // Checking the name as well keeps a RangeError from an overflowing stack from passing as a
    // proper message.
    expect(() => evaluateFormula(formula, context)).toThrow(
      expect.objectContaining({ name: "FormulaError", message }),
    );
  },
  30_000,
);

test("whatever functions are given, they give a value or a message", () => {
  const names = [...knownFormulaFunctions].filter((name) => name !== "now" && name !== "today");
  const value = fc.constantFrom(
    ...["0", "-1.5", "1 / 3", "10 ^ 400", "0 % 0", "1e21", "true", "''", "'a, b'", "'12'", "'2024-01-05'"],
    ...["[]", "[1, 'a', [2]]", "fromTimestamp(0)", "fromTimestamp(0 % 0)", "'days'", "'percent'", "'(a|b)*'"],
    ...["prop('Long')", "split(prop('Long'), '')", "current", "x"],
  );
  // Calls get zero to four arguments whatever the function needs, so missing and surplus ones are
  // covered too. `value` has to come first: once `maxDepth` is reached, fast-check takes only the
  // first choice, and that one must not recurse.
  const { expression } = fc.letrec<{ expression: string }>((tie) => ({
    expression: fc.oneof(
      { maxDepth: 3 },
      value,
      fc
        .tuple(fc.constantFrom(...names), fc.array(tie("expression"), { maxLength: 4 }))
        .map(([name, args]) => `${name}(${args.join(", ")})`),
      fc
        .tuple(tie("expression"), fc.constantFrom("+", "-", "*", "/", "^", "==", "<"), tie("expression"))
        .map((parts) => `(${parts.join(" ")})`),
    ),
  }));
  fc.assert(
    fc.property(expression, (formula) => {
      try {
        expect(typeof valueToText(evaluateFormula(formula, context))).toBe("string");
      } catch (error) {
        // A failed `expect` in the `try` lands here too, and still fails the test since it is no
        // FormulaError.
        expect(error).toBeInstanceOf(FormulaError);
      }
    }),
    { numRuns: 300 },
  );
});

test("what a formula gives can always be shown", () => {
  const value = evaluateFormula(`let(list, ${often("index / 7")}, list + list + list)`, context);
  // Nothing charges this call to a budget, so only the size of the value keeps its text short:
  // here 3 * 9,999 numbers, most with long fractions.
  expect(valueToText(value).length).toBeLessThan(1_000_000);
});

// The expression has ten nodes: `current`, its minus, four ones and four additions. At a step
// each, 20,000 items take all 200,000 steps, and the rest of the formula goes beyond. 2,000 items
// take only a tenth.
test("ten nodes for each of 20000 items are too many", () => {
  const list: FormulaValue = Array(20_000).fill(1);
  const formula = "map(prop('List'), -current + 1 + 1 + 1 + 1)";
  expect(() => evaluateFormula(formula, { prop: () => list })).toThrow(tooComplex);
  expect(evaluateFormula(formula, { prop: () => list.slice(0, 2000) })).toHaveLength(2000);
});

describe("formulas that read one another share a budget", () => {
  /** A row of so many formulas, each of which reads the one before it. */
  function chain(length: number, formula: string): FormulaValue {
    const budget = new FormulaBudget();
    // A formula is evaluated while the one that reads it is still running, so both nesting and
    // steps add up in the one budget. The chain ends at 1, which is why 90 additions give 91.
    const value = (left: number): FormulaValue =>
      left === 0 ? 1 : evaluateFormula(formula, { prop: () => value(left - 1), budget });
    return value(length);
  }

  test("a long chain works", () => expect(chain(90, "prop('Before') + 1")).toBe(91));

  test("reading the one before twice does not double the work without end", () => {
    // With 40 formulas this nests less than the chain of 90 that works. It is the steps that run
    // out, as the first value would be read 2^40 times.
    expect(() => chain(40, "prop('Before') + prop('Before')")).toThrow(tooComplex);
  });

  test("a chain that nests too deeply ends before the stack does", () => {
    // The steps would suffice here, but `nest()` refuses more than 400 levels over all formulas
    // together.
    expect(() => chain(5000, "prop('Before') + 1")).toThrow(tooComplex);
  });
});

test("a budget may be smaller, for what is left of a limit for many cells", () => {
  // `1 + 1` takes three steps, one for each node. The second run starts from those three, so its
  // first step still fits and its second throws.
  const budget = new FormulaBudget(4);
  expect(evaluateFormula("1 + 1", { ...context, budget })).toBe(2);
  expect(budget.steps).toBe(3);
  expect(() => evaluateFormula("1 + 1", { ...context, budget })).toThrow(tooComplex);
});
