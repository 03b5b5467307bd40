import type { GraphNode, LinkGraph } from "../../../model/graph/linkGraph.ts";
import { searchTest } from "../../../model/searchFolding.ts";

const linkCount = ({ inbound, outbound }: GraphNode) => inbound + outbound;

/** The nodes whose name, or something above them, holds these words; those with the most links first. */
export function findNodes({ nodes }: LinkGraph, words: string): GraphNode[] {
  if (!words.trim()) return [];
  const isFound = searchTest(words);
  return nodes
    .filter(({ label, path }) => [label, ...path].some(isFound))
    .sort((a, b) => linkCount(b) - linkCount(a));
}

export interface Branch {
  group: string;
  pages: number;
}

const mostBranches = 8;

/** The largest branches of the tree of pages. */
export function largestBranches({ nodes }: LinkGraph): Branch[] {
  const counts = new Map<string, number>();
  for (const { kind, group } of nodes) if (kind === "page") counts.set(group, (counts.get(group) ?? 0) + 1);
  return Array.from(counts, ([group, pages]) => ({ group, pages }))
    .sort((a, b) => b.pages - a.pages)
    .slice(0, mostBranches);
}
