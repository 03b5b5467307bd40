/*
 * Turns the text of a formula into a tree. The tokens go to a parser that moves one cursor through
 * them and never steps back. Reading an expression, a term and a bracketed list call one another,
 * and each leaves the cursor on the first token it did not take, where its caller goes on. A fault
 * anywhere throws a `FormulaError` that ends the whole parse, so no partial tree comes out. Two
 * checks limit depth: one while reading, one on the finished tree.
 */
import { type Token, tokenizeFormula } from "../../model/properties/tokenizeFormula.ts";
import { FormulaError, quoted } from "../formulaValue.ts";
import { writeNumber } from "../values/numberToText.ts";
import {
  type BinaryOperator,
  type CallNode,
  type FormulaNode,
  operatorPrecedence,
  treeDepth,
  unaryPrecedence,
} from "./syntaxTree.ts";

/** Far more than anybody writes, and little enough to be read at once. */
const longestFormula = 100_000;
/** How deep a formula may nest; reading and evaluating it calls itself that often. */
const deepestFormula = 250;

/**
 * Maps, not plain objects: a formula may use a name such as "constructor", which an object would
 * find on its prototype.
 */
const wordOperators = new Map<string, BinaryOperator>([
  ["and", "&&"],
  ["or", "||"],
]);
const constants = new Map([
  ["true", true],
  ["false", false],
]);

/** The formula as a tree; a `FormulaError` names the first fault and its place. */
export function parseFormula(text: string): FormulaNode {
  if (text.length > longestFormula) throw new FormulaError("This formula is too long");
  const parser = new Parser(tokenizeFormula(text));
  const tree = parser.readFormula();
  // The parser counts only its own recursion. `1 + 1 + 1` is built in a loop and still gets one
  // level deeper with each operator, so the finished tree is measured too.
  if (treeDepth(tree) > deepestFormula) throw nestedTooDeeply(0);
  return tree;
}

const nestedTooDeeply = (at: number) => new FormulaError("This formula is nested too deeply", at);

function unexpected(token: Token): FormulaError {
  if (token.kind === "eof") return new FormulaError("The formula ends too early", token.at);
  const written = token.kind === "number" ? writeNumber(token.value) : token.value;
  return new FormulaError(`Unexpected ${quoted(written)}`, token.at);
}

function binaryOperator(token: Token): BinaryOperator | undefined {
  // Asked only where an operator may stand. At the start of a term `and` is an ordinary name, so
  // `and(a, b)` is a call.
  if (token.kind === "ident") return wordOperators.get(token.value);
  if (token.kind !== "op" || !Object.hasOwn(operatorPrecedence, token.value)) return undefined;
  return token.value as BinaryOperator;
}

/** Reads by precedence climbing: an expression takes every operator that binds tighter than its level. */
class Parser {
  readonly #tokens: readonly Token[];
  #index = 0;
  #nesting = 0;

  constructor(tokens: readonly Token[]) {
    this.#tokens = tokens;
  }

  readFormula(): FormulaNode {
    if (this.#next().kind === "eof") throw new FormulaError("Write a formula", 0);
    const tree = this.#expression(0);
    // A complete expression may end before the text does, as in `1 2` or `(1))`.
    if (this.#next().kind !== "eof") throw unexpected(this.#next());
    return tree;
  }

  /**
   * Looks at the token without moving on; callers advance `#index` themselves.
   */
  #next(): Token {
    // The last token is "eof", and nothing consumes it.
    return this.#tokens[this.#index] as Token;
  }

  #isAt(operator: string): boolean {
    const token = this.#next();
    return token.kind === "op" && token.value === operator;
  }

  #skip(operator: string): boolean {
    const isThere = this.#isAt(operator);
    if (isThere) this.#index++;
    return isThere;
  }

  #expect(operator: string): void {
    if (!this.#skip(operator)) throw new FormulaError(`Expected “${operator}”`, this.#next().at);
  }

  #expression(level: number): FormulaNode {
    if (++this.#nesting > deepestFormula) throw nestedTooDeeply(this.#next().at);
    let left = this.#postfixTerm();
    for (;;) {
      // Only level 0 takes "?", so in `a + b ? c : d` the right side of "+" leaves it, and the
      // test is `a + b`.
      if (level === 0 && this.#skip("?")) {
        const then = this.#expression(0);
        this.#expect(":");
        left = { type: "ternary", test: left, then, otherwise: this.#expression(0) };
        continue;
      }
      const op = binaryOperator(this.#next());
      // Stopping at equal precedence groups to the left: in `8 - 3 - 2` the right side is read at
      // level 5 and ends before the second "-", which gives `(8 - 3) - 2`.
      if (!op || operatorPrecedence[op] <= level) break;
      this.#index++;
      // "^" groups to the right: its right side may hold the next "^".
      const right = this.#expression(op === "^" ? operatorPrecedence[op] - 1 : operatorPrecedence[op]);
      left = { type: "binary", op, left, right };
    }
    this.#nesting--;
    return left;
  }

  #postfixTerm(): FormulaNode {
    let term = this.#primaryTerm();
    while (this.#skip(".")) {
      const name = this.#next();
      if (name.kind !== "ident") throw new FormulaError("Expected a function name after “.”", name.at);
      this.#index++;
      // The term before the dot becomes the first argument, and brackets are optional: `x.f` is
      // `f(x)`.
      term = this.#call(name.value, name.at, [term, ...(this.#skip("(") ? this.#items(")") : [])]);
    }
    return term;
  }

  #primaryTerm(): FormulaNode {
    const token = this.#next();
    if (token.kind === "eof") throw unexpected(token);
    this.#index++;
    if (token.kind === "number" || token.kind === "string") return { type: "literal", value: token.value };
    if (token.kind === "ident") return this.#word(token.value, token.at);
    switch (token.value) {
      case "(": {
        const inner = this.#expression(0);
        this.#expect(")");
        return inner;
      }
      case "[":
        return { type: "list", items: this.#items("]") };
      case "-":
      case "!":
      case "+":
        return { type: "unary", op: token.value, operand: this.#expression(unaryPrecedence) };
      default:
        throw unexpected(token);
    }
  }

  #word(name: string, at: number): FormulaNode {
    // `not(a)` stays a call named "not"; without the bracket, `not a == b` reads as `(!a) == b`.
    if (name === "not" && !this.#isAt("(")) {
      return { type: "unary", op: "!", operand: this.#expression(unaryPrecedence) };
    }
    const constant = constants.get(name);
    // Compared with undefined because `false` is a constant too.
    if (constant !== undefined) return { type: "literal", value: constant };
    return this.#skip("(") ? this.#call(name, at, this.#items(")")) : { type: "name", name, at };
  }

  #call(name: string, at: number, args: readonly FormulaNode[]): CallNode {
    return { type: "call", name, args, at };
  }

  /** What stands between brackets, up to and with the closing one. */
  #items(closing: ")" | "]"): FormulaNode[] {
    const items: FormulaNode[] = [];
    if (this.#skip(closing)) return items;
    // A comma must be followed by another item, so `[1,]` fails at "]".
    do items.push(this.#expression(0));
    while (this.#skip(","));
    this.#expect(closing);
    return items;
  }
}
