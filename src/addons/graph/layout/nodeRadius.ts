import type { GraphNode } from "../../../model/graph/linkGraph.ts";

/** How large a node is: the more links touch it, the larger. */
export function nodeRadius({ kind, daily }: GraphNode, degree: number, nodeSize: number): number {
  const base = (3 + nodeSize * 5) * (1 + Math.sqrt(degree) * 0.42);
  if (kind === "page") return daily ? 0.8 * base : base;
  return base * (kind === "record" ? 0.7 : 0.85);
}
