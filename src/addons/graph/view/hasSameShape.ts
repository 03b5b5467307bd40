import type { LinkGraph } from "../../../model/graph/linkGraph.ts";

const haveSameIds = (a: readonly { id: string }[], b: readonly { id: string }[]): boolean => {
  if (a.length !== b.length) return false;
  const ids = new Set(a.map(({ id }) => id));
  return b.every(({ id }) => ids.has(id));
};

/** Whether two graphs have the same nodes and links, whatever those are called now. */
export const hasSameShape = (a: LinkGraph, b: LinkGraph): boolean =>
  haveSameIds(a.nodes, b.nodes) && haveSameIds(a.links, b.links);
