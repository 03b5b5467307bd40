/*
 * Lists what people read about arithmetic, averages, rounding, roots, logarithms and number
 * formats. The entries become the group "Number" in formulaFunctionReference.ts, where the text
 * before the first bracket serves as the name: "log10(n)" gives "log10". The reference test
 * compares these names with the known functions and counts them, so a new entry calls for a
 * function of that name, a dictionary key for its description and a higher count. Property names
 * in the examples need no setup, as the test answers each of them with the text "12".
 */
import type { FunctionText } from "./functionText.ts";

/**
 * Each example has to give something other than null when its properties hold 12. The divide()
 * example depends on that: 12 / 12 is 1, while a divisor of 0 is described as giving nothing. A
 * result of 0 is fine, as in mod(12, 2). median(4, 1, 3) takes the middle of 1, 3, 4, which is 3,
 * and round(12 * 1.2, 2) gives 14.4. In the pi() example the power binds tighter than the product,
 * so a radius of 12 gives 144 times π, not the square of 12π.
 */
export const numberFunctionTexts: readonly FunctionText[] = [
  {
    signature: "add(a, b)",
    description: "The sum of two numbers. Also written a + b.",
    example: 'add(prop("Price"), prop("Shipping"))',
  },
  {
    signature: "subtract(a, b)",
    description: "The difference of two numbers. Also written a - b.",
    example: 'subtract(prop("Budget"), prop("Spent"))',
  },
  {
    signature: "multiply(a, b)",
    description: "The product of two numbers. Also written a * b.",
    example: 'multiply(prop("Price"), prop("Qty"))',
  },
  {
    signature: "divide(a, b)",
    description: "One number divided by another, or nothing when that is 0. Also written a / b.",
    example: 'divide(prop("Spent"), prop("Budget"))',
  },
  {
    signature: "mod(a, b)",
    description: "What remains after a division. Also written a % b.",
    example: 'mod(prop("Number"), 2)',
  },
  {
    signature: "pow(base, exponent)",
    description: "A number raised to a power. Also written a ^ b.",
    example: 'pow(prop("Side"), 2)',
  },
  {
    signature: "min(a, b, …)",
    description: "The smallest of the numbers; lists count with all their items.",
    example: 'min(prop("Price"), prop("Offer"))',
  },
  {
    signature: "max(a, b, …)",
    description: "The largest of the numbers; lists count with all their items.",
    example: 'max(prop("Price"), 10)',
  },
  {
    signature: "sum(a, b, …)",
    description: "The total of the numbers; lists count with all their items.",
    example: 'sum(prop("Rent"), prop("Food"), prop("Travel"))',
  },
  {
    signature: "mean(a, b, …)",
    description: "The average of the numbers.",
    example: 'mean(prop("Test 1"), prop("Test 2"))',
  },
  {
    signature: "median(a, b, …)",
    description: "The number in the middle when they are sorted.",
    example: "median(4, 1, 3)",
  },
  {
    signature: "abs(n)",
    description: "The number without its sign.",
    example: 'abs(prop("Balance"))',
  },
  {
    signature: "round(n, places?)",
    description: "Rounds to a whole number, or to a number of decimal places.",
    example: 'round(prop("Price") * 1.2, 2)',
  },
  {
    signature: "ceil(n)",
    description: "Rounds up to a whole number.",
    example: 'ceil(prop("Hours"))',
  },
  {
    signature: "floor(n)",
    description: "Rounds down to a whole number.",
    example: 'floor(prop("Hours"))',
  },
  {
    signature: "sqrt(n)",
    description: "The square root.",
    example: 'sqrt(prop("Area"))',
  },
  {
    signature: "cbrt(n)",
    description: "The cube root.",
    example: 'cbrt(prop("Volume"))',
  },
  {
    signature: "exp(n)",
    description: "Euler's number raised to a power.",
    example: 'exp(prop("Rate"))',
  },
  {
    signature: "ln(n)",
    description: "The natural logarithm.",
    example: 'ln(prop("Growth"))',
  },
  {
    signature: "log10(n)",
    description: "The logarithm to base 10.",
    example: 'log10(prop("Visitors"))',
  },
  {
    signature: "log2(n)",
    description: "The logarithm to base 2.",
    example: 'log2(prop("Players"))',
  },
  {
    signature: "sign(n)",
    description: "1 for numbers above 0, -1 for those below, and 0 for 0.",
    example: 'sign(prop("Balance"))',
  },
  {
    signature: "pi()",
    description: "The number π.",
    example: 'pi() * prop("Radius") ^ 2',
  },
  {
    signature: "e()",
    description: "Euler's number.",
    example: "e() ^ 2",
  },
  {
    signature: "toNumber(value)",
    description: "Reads text as a number; empty when it is none.",
    example: 'toNumber(prop("Amount"))',
  },
  {
    signature: "formatNumber(n, format?, places?)",
    description: 'Formats a number: "number", "percent", "dollar", "euro", "pound", "yen" or "commas".',
    example: 'formatNumber(prop("Price"), "dollar")',
  },
];
