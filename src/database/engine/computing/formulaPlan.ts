import { FormulaError } from "../../../formula/formulaValue.ts";
import { parseFormula } from "../../../formula/syntax/parseFormula.ts";
import { children, type FormulaNode } from "../../../formula/syntax/syntaxTree.ts";
import type { Column } from "../../../model/records.ts";

/** What a formula says about itself before it is evaluated for any row. */
export interface FormulaPlan {
  /** Null for an empty formula, and the fault for one that cannot be read. */
  tree: FormulaNode | FormulaError | null;
  /** The names of the properties that it reads; null when it puts names together while it runs. */
  names: ReadonlySet<string> | null;
  readsClock: boolean;
}

function parse(text: string): FormulaPlan["tree"] {
  if (text.trim() === "") return null;
  try {
    return parseFormula(text);
  } catch (error) {
    if (error instanceof FormulaError) return error;
    throw error;
  }
}

function makePlan(text: string): FormulaPlan {
  const tree = parse(text);
  const names = new Set<string>();
  let isOpen = false;
  let readsClock = false;
  // Trees may be deep, so this does not call itself.
  const waiting = tree && !(tree instanceof FormulaError) ? [tree] : [];
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    waiting.push(...children(node));
    if (node.type !== "call") continue;
    readsClock ||= node.name === "now" || node.name === "today";
    if (node.name !== "prop") continue;
    const [name] = node.args;
    if (name?.type === "literal" && typeof name.value === "string") names.add(name.value);
    else isOpen = true;
  }
  return { tree, names: isOpen ? null : names, readsClock };
}

const plans = new WeakMap<Column, FormulaPlan>();

export function formulaPlan(property: Column): FormulaPlan {
  const plan = plans.get(property) ?? makePlan(property.formula ?? "");
  plans.set(property, plan);
  return plan;
}
