import type { FormulaValue } from "../formulaValue.ts";

/** A formula as a tree. Parentheses leave no node, and `x.f(y)` is the same call as `f(x, y)`. */
export type FormulaNode =
  | { type: "literal"; value: FormulaValue }
  | { type: "list"; items: readonly FormulaNode[] }
  | NameNode
  | { type: "unary"; op: UnaryOperator; operand: FormulaNode }
  | { type: "ternary"; test: FormulaNode; then: FormulaNode; otherwise: FormulaNode }
  | { type: "binary"; op: BinaryOperator; left: FormulaNode; right: FormulaNode }
  | CallNode;

/** A name that is not called; `at` is its offset in the text. */
export type NameNode = { type: "name"; name: string; at: number };

/** `at` is the offset of the function's name. */
export type CallNode = { type: "call"; name: string; args: readonly FormulaNode[]; at: number };

export type UnaryOperator = "!" | "-" | "+";

/** How tightly binary operators bind, higher tighter. */
export const operatorPrecedence = {
  "||": 1,
  "&&": 2,
  "==": 3,
  "!=": 3,
  ">": 4,
  "<": 4,
  ">=": 4,
  "<=": 4,
  "+": 5,
  "-": 5,
  "*": 6,
  "/": 6,
  "%": 6,
  "^": 8,
} as const;

/** Where the operand of a unary operator is read: only "^" binds tighter, so `-2 ^ 2` is `-(2 ^ 2)`. */
export const unaryPrecedence = 7;

export type BinaryOperator = keyof typeof operatorPrecedence;

/** The nodes right below one. */
export function children(node: FormulaNode): readonly FormulaNode[] {
  switch (node.type) {
    case "list":
      return node.items;
    case "unary":
      return [node.operand];
    case "ternary":
      return [node.test, node.then, node.otherwise];
    case "binary":
      return [node.left, node.right];
    case "call":
      return node.args;
    default:
      return [];
  }
}

const depths = new WeakMap<FormulaNode, number>();

/**
 * How many nodes lie one within the other. `1 + 1 + 1` nests without any parentheses, so this walks the
 * tree without calling itself.
 */
export function treeDepth(root: FormulaNode): number {
  const known = depths.get(root);
  if (known !== undefined) return known;
  let depth = 0;
  let level: readonly FormulaNode[] = [root];
  while (level.length > 0) {
    depth++;
    level = level.flatMap(children);
  }
  depths.set(root, depth);
  return depth;
}
