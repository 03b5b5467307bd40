import { FormulaBudget } from "./formulaBudget.ts";
import { FormulaError, type FormulaValue, isList, isTruthy, tooComplex } from "./formulaValue.ts";
import { eagerFormulaFunctions } from "./functions/formulaFunctions.ts";
import { FunctionCall } from "./functions/functionCall.ts";
import { type Evaluator, lazyFormulaFunctions, type Scope } from "./functions/lazyFunctions.ts";
import { rememberByText } from "./rememberByText.ts";
import { parseFormula } from "./syntax/parseFormula.ts";
import {
  type BinaryOperator,
  type CallNode,
  type FormulaNode,
  type NameNode,
  treeDepth,
} from "./syntax/syntaxTree.ts";
import { coerceNumber } from "./values/coercion.ts";
import { compareValues, valuesEqual } from "./values/comparison.ts";
import { boundedValue } from "./values/valueSize.ts";
import { valueToText } from "./values/valueToText.ts";

/** The row for which a formula is evaluated. */
export interface FormulaContext {
  rowId?: string;
  /** The value of a property in this row; throws a `FormulaError` when there is none of that name. */
  prop(name: string): FormulaValue;
  /**
   * Given on to the formulas that `prop` evaluates, it bounds the work of all of them together.
   * Without one each evaluation has its own.
   */
  budget?: FormulaBudget;
}

/** The tree of a formula, read once for all rows. */
const parsedFormula = rememberByText(parseFormula);

/**
 * What a formula gives for a row. Whatever the text, this ends soon: in a value, or in a `FormulaError`
 * whose message is a sentence for people.
 */
export function evaluateFormula(text: string, context: FormulaContext): FormulaValue {
  return evaluateFormulaTree(parsedFormula(text), context);
}

export function evaluateFormulaTree(tree: FormulaNode, context: FormulaContext): FormulaValue {
  const evaluation = new Evaluation(context);
  try {
    return evaluation.budget.nest(treeDepth(tree), () => evaluation.evaluate(tree, null));
  } catch (error) {
    // The budget leaves room on the stack, yet nobody knows how much of it the caller had used.
    if (error instanceof RangeError) throw tooComplex();
    throw error;
  }
}

class Evaluation implements Evaluator {
  readonly budget: FormulaBudget;
  readonly #context: FormulaContext;

  constructor(context: FormulaContext) {
    this.#context = context;
    this.budget = context.budget ?? new FormulaBudget();
  }

  evaluate(node: FormulaNode, scope: Scope | null): FormulaValue {
    this.budget.spend();
    switch (node.type) {
      case "literal":
        return node.value;
      case "list":
        return boundedValue(node.items.map((item) => this.evaluate(item, scope)));
      case "name":
        return lookUp(node, scope);
      case "unary": {
        const value = this.evaluate(node.operand, scope);
        if (node.op === "!") return !isTruthy(value);
        return node.op === "-" ? -coerceNumber(value) : coerceNumber(value);
      }
      case "ternary":
        return this.evaluate(isTruthy(this.evaluate(node.test, scope)) ? node.then : node.otherwise, scope);
      case "binary": {
        const left = this.evaluate(node.left, scope);
        if (node.op === "&&") return isTruthy(left) && isTruthy(this.evaluate(node.right, scope));
        if (node.op === "||") return isTruthy(left) || isTruthy(this.evaluate(node.right, scope));
        return this.#combine(node.op, left, this.evaluate(node.right, scope));
      }
      case "call":
        return this.#call(node, scope);
    }
  }

  #combine(op: Exclude<BinaryOperator, "&&" | "||">, left: FormulaValue, right: FormulaValue): FormulaValue {
    if (typeof left !== "number" || typeof right !== "number") {
      this.budget.spendOn(left);
      this.budget.spendOn(right);
    }
    switch (op) {
      case "+":
        if (typeof left === "string" || typeof right === "string") {
          return boundedValue(valueToText(left) + valueToText(right));
        }
        if (isList(left) && isList(right)) return boundedValue([...left, ...right]);
        return coerceNumber(left) + coerceNumber(right);
      case "-":
        return coerceNumber(left) - coerceNumber(right);
      case "*":
        return coerceNumber(left) * coerceNumber(right);
      case "/": {
        const divisor = coerceNumber(right);
        return divisor === 0 ? null : coerceNumber(left) / divisor;
      }
      case "%":
        return coerceNumber(left) % coerceNumber(right);
      case "^":
        return coerceNumber(left) ** coerceNumber(right);
      case "==":
        return valuesEqual(left, right);
      case "!=":
        return !valuesEqual(left, right);
      case ">":
        return compareValues(left, right) > 0;
      case "<":
        return compareValues(left, right) < 0;
      case ">=":
        return compareValues(left, right) >= 0;
      case "<=":
        return compareValues(left, right) <= 0;
    }
  }

  #call(call: CallNode, scope: Scope | null): FormulaValue {
    if (call.name === "prop") return this.#property(call, scope);
    const lazy = lazyFormulaFunctions.get(call.name);
    if (lazy) return lazy(call, scope, this);

    const { name, at } = call;
    const eager = eagerFormulaFunctions.get(name);
    if (!eager) throw new FormulaError(`Unknown function “${name}()”`, at);
    const values = call.args.map((argument) => this.evaluate(argument, scope));
    if (values.length < eager.needs) {
      throw new FormulaError(`${name}() needs ${eager.needs} argument${eager.needs === 1 ? "" : "s"}`, at);
    }
    const result = boundedValue(
      eager.run(new FunctionCall(name, at, values, this.#context.rowId ?? "", this.budget)),
    );
    // It may be kept: thousands of long texts in one list would take all memory.
    this.budget.spendOn(result);
    return result;
  }

  #property(call: CallNode, scope: Scope | null): FormulaValue {
    const [name] = call.args;
    if (!name || call.args.length > 1) {
      throw new FormulaError('prop() takes one property name, like prop("Price")', call.at);
    }
    const value = this.evaluate(name, scope);
    if (typeof value !== "string") {
      throw new FormulaError("prop() needs the property name in quotes", call.at);
    }
    return this.#context.prop(value);
  }
}

function lookUp({ name, at }: NameNode, scope: Scope | null): FormulaValue {
  for (let place = scope; place; place = place.outer) {
    const value = place.names.get(name);
    if (value !== undefined) return value;
  }
  throw new FormulaError(`Unknown name “${name}”. Wrap text in quotes, or use prop("${name}")`, at);
}
