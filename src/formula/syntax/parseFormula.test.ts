import { expect, test } from "vitest";
import { parseFormula } from "./parseFormula.ts";
import type { FormulaNode } from "./syntaxTree.ts";

/** A tree with every bracket written out. */
function written(node: FormulaNode): string {
  switch (node.type) {
    case "literal":
      return JSON.stringify(node.value);
    case "name":
      return node.name;
    case "list":
      return `[${node.items.map(written).join(", ")}]`;
    case "unary":
      return `(${node.op}${written(node.operand)})`;
    case "binary":
      return `(${written(node.left)} ${node.op} ${written(node.right)})`;
    case "ternary":
      return `(${written(node.test)} ? ${written(node.then)} : ${written(node.otherwise)})`;
    case "call":
      return `${node.name}(${node.args.map(written).join(", ")})`;
  }
}

test.each([
  ["a and not b or c", "((a && (!b)) || c)"],
  ["not (a) == not(a)", "(not(a) == not(a))"],
  ["not a == b", "((!a) == b)"],
  ["2 ^ 3 ^ 2 - 1 - 1", "(((2 ^ (3 ^ 2)) - 1) - 1)"],
  ["-2 ^ -1 * b", "((-(2 ^ (-1))) * b)"],
  ["a < b == c < d", "((a < b) == (c < d))"],
  ["1 + x ? a : b", "((1 + x) ? a : b)"],
  ["a ? b : c ? d : e", "(a ? b : (c ? d : e))"],
  ["a ? b ? c : d : e", "(a ? (b ? c : d) : e)"],
  ["prop('Name').lower().length", 'length(lower(prop("Name")))'],
  ["x.f(a, b) + 1.round()", "(f(x, a, b) + round(1))"],
  [".5 + 1.5e1 - 2.5E-1", "((0.5 + 15) - 0.25)"],
  ["[] + [1, true]", "([] + [1, true])"],
  ["current.السعر(_x1)", "السعر(current, _x1)"],
  [String.raw`'it\'s\n\x' + "\"'"`, String.raw`("it's\nx" + "\"'")`],
  ['“a” + “b" + ”c”', '(("a" + "b") + "c")'],
  ["1\u3000+\u00a02\n", "(1 + 2)"],
  ["IF(a, b, c)", "IF(a, b, c)"],
  ["constructor", "constructor"],
])("%s", (formula, tree) => expect(written(parseFormula(formula))).toBe(tree));

test.each([
  ["", "Write a formula", 0],
  ["   ", "Write a formula", 0],
  ["1 +", "The formula ends too early", 3],
  ["(1 + 2", "Expected “)”", 6],
  ["f(1, 2", "Expected “)”", 6],
  ["[1, 2", "Expected “]”", 5],
  ["[1, 2,]", "Unexpected “]”", 6],
  ["a ? b", "Expected “:”", 5],
  ["x.", "Expected a function name after “.”", 2],
  ["1 2", "Unexpected “2”", 2],
  ["1 2.50", "Unexpected “2.5”", 2],
  ["1e", "Unexpected “e”", 1],
  ["a 'b c'", "Unexpected “b c”", 2],
  ["a = b", "Unexpected “=”", 2],
  ["1 + * 2 & 3", "Unexpected “&”", 8],
  ["* 2", "Unexpected “*”", 0],
  ["2 × 3", "Unexpected “×”", 2],
  ["'abc", "This text is missing its closing quote", 0],
  [String.raw`1 + "abc\"`, "This text is missing its closing quote", 4],
])("%s: %s", (formula, message, position) => {
  expect(() => parseFormula(formula)).toThrow(expect.objectContaining({ message, position }));
});
