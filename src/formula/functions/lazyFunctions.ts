import type { FormulaBudget } from "../formulaBudget.ts";
import { FormulaError, type FormulaValue, isTruthy } from "../formulaValue.ts";
import type { CallNode, FormulaNode } from "../syntax/syntaxTree.ts";
import { coerceList } from "../values/coercion.ts";
import { compareValues } from "../values/comparison.ts";
import { boundedValue, valueSize } from "../values/valueSize.ts";

/** The names that a part of a formula may use, and behind them those of the part around it. */
export interface Scope {
  readonly names: ReadonlyMap<string, FormulaValue>;
  readonly outer: Scope | null;
}

/** What functions need that evaluate their arguments themselves. */
export interface Evaluator {
  readonly budget: FormulaBudget;
  evaluate(node: FormulaNode, scope: Scope | null): FormulaValue;
}

type LazyFunction = (call: CallNode, scope: Scope | null, evaluator: Evaluator) => FormulaValue;

/** Evaluates an argument of a list function, which must have been given. */
function argument(call: CallNode, index: number): FormulaNode {
  const node = call.args[index];
  if (node) return node;
  const missing = index === 0 ? "a list" : "an expression for its items, like current > 3";
  throw new FormulaError(`${call.name}() needs ${missing}`, call.at);
}

/** Goes through a list with what the expression gives for each item, until `isDone` says so. */
function eachItem(
  call: CallNode,
  scope: Scope | null,
  evaluator: Evaluator,
  isDone: (result: FormulaValue, item: FormulaValue, index: number) => boolean,
): void {
  const names = new Map<string, FormulaValue>();
  const inner = { names, outer: scope };
  for (const [index, item] of coerceList(evaluator.evaluate(argument(call, 0), scope)).entries()) {
    // Nothing outlives the evaluation of the expression, so all items can share one scope.
    names.set("current", item).set("index", index);
    if (isDone(evaluator.evaluate(argument(call, 1), inner), item, index)) return;
  }
}

const map: LazyFunction = (call, scope, evaluator) => {
  const results: FormulaValue[] = [];
  eachItem(call, scope, evaluator, (result) => {
    results.push(result);
    return false;
  });
  return boundedValue(results);
};

const filter: LazyFunction = (call, scope, evaluator) => {
  const kept: FormulaValue[] = [];
  eachItem(call, scope, evaluator, (result, item) => {
    if (isTruthy(result)) kept.push(item);
    return false;
  });
  return kept;
};

/** The place and value of the first item for which the expression is true, or for `some` and `every` false. */
function findItem(call: CallNode, scope: Scope | null, evaluator: Evaluator, wanted = true) {
  let found: { item: FormulaValue; index: number } | undefined;
  eachItem(call, scope, evaluator, (result, item, index) => {
    if (isTruthy(result) === wanted) found = { item, index };
    return found !== undefined;
  });
  return found;
}

const sort: LazyFunction = (call, scope, evaluator) => {
  const entries: { item: FormulaValue; key: FormulaValue }[] = [];
  if (call.args.length === 1) {
    const list = coerceList(evaluator.evaluate(argument(call, 0), scope));
    for (const item of list) entries.push({ item, key: item });
  } else {
    eachItem(call, scope, evaluator, (key, item) => entries.push({ item, key }) === 0);
  }
  // Every doubling of the list has each key compared once more.
  const size = entries.reduce((total, { key }) => total + valueSize(key), 0);
  evaluator.budget.spendOnText((size * Math.log2(entries.length + 1)) / 4);
  return entries.sort((a, b) => compareValues(a.key, b.key)).map(({ item }) => item);
};

/** `let` and `lets`: name and value in turn, then the expression that uses them. */
const bindNames: LazyFunction = (call, scope, evaluator) => {
  const { args, name, at } = call;
  const expression = args.at(-1);
  if (!expression || args.length < 3 || args.length % 2 === 0) {
    throw new FormulaError(`${name}() takes name, value pairs and then an expression`, at);
  }
  const names = new Map<string, FormulaValue>();
  const inner = { names, outer: scope };
  for (let index = 0; index < args.length - 1; index += 2) {
    const target = args[index];
    if (target?.type !== "name") throw new FormulaError(`${name}() needs a plain name to assign`, at);
    names.set(target.name, evaluator.evaluate(argument(call, index + 1), inner));
  }
  return evaluator.evaluate(expression, inner);
};

/** The functions that evaluate their arguments only when, and as often as, they need them. */
export const lazyFormulaFunctions = new Map<string, LazyFunction>(
  Object.entries<LazyFunction>({
    if(call, scope, evaluator) {
      const [condition, then, otherwise] = call.args;
      if (!condition || !then || !otherwise || call.args.length > 3) {
        throw new FormulaError("if() takes a condition, a value if true, and a value if false", call.at);
      }
      return evaluator.evaluate(isTruthy(evaluator.evaluate(condition, scope)) ? then : otherwise, scope);
    },
    ifs({ args }, scope, evaluator) {
      for (let index = 0; index < args.length; index += 2) {
        const [condition, value] = args.slice(index, index + 2);
        if (!condition) break;
        // A last condition without a value is itself the value for all other cases.
        if (!value) return evaluator.evaluate(condition, scope);
        if (isTruthy(evaluator.evaluate(condition, scope))) return evaluator.evaluate(value, scope);
      }
      return null;
    },
    and: ({ args }, scope, evaluator) => args.every((node) => isTruthy(evaluator.evaluate(node, scope))),
    or: ({ args }, scope, evaluator) => args.some((node) => isTruthy(evaluator.evaluate(node, scope))),
    let: bindNames,
    lets: bindNames,
    map,
    filter,
    find: (...call) => findItem(...call)?.item ?? null,
    findIndex: (...call) => findItem(...call)?.index ?? -1,
    some: (...call) => findItem(...call) !== undefined,
    every: (call, scope, evaluator) => findItem(call, scope, evaluator, false) === undefined,
    sort,
  }),
);
