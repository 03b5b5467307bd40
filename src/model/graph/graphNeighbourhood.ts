import type { LinkGraph } from "./linkGraph.ts";

/** The part of a graph within so many steps of a node, whichever way the links lead; empty without the node. */
export function graphNeighbourhood({ nodes, links }: LinkGraph, nodeId: string, depth: number): LinkGraph {
  const neighbours = new Map<string, string[]>(nodes.map(({ id }) => [id, []]));
  for (const { source, target } of links) {
    neighbours.get(source)?.push(target);
    neighbours.get(target)?.push(source);
  }
  const reached = new Set(neighbours.has(nodeId) ? [nodeId] : []);
  let ring = [...reached];
  for (let step = 0; step < depth && ring.length > 0; step++) {
    const next = ring.flatMap((id) => neighbours.get(id) ?? []).filter((id) => !reached.has(id));
    ring = [...new Set(next)];
    for (const id of ring) reached.add(id);
  }
  return {
    nodes: nodes.filter(({ id }) => reached.has(id)),
    links: links.filter(({ source, target }) => reached.has(source) && reached.has(target)),
  };
}
