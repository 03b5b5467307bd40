import { buildLinkGraph } from "../../model/graph/linkGraph.ts";
import type { Workspace } from "../../model/records.ts";
import type { MapNode } from "./layoutMap.ts";

interface Point {
  x: number;
  y: number;
}

/** Two pages of which one leads to the other. */
export interface Bridge {
  id: string;
  a: MapNode;
  b: MapNode;
}

/** The links between pages, also those from a database or row of a page; each two pages have one. */
export function findBridges(workspace: Workspace, nodes: ReadonlyMap<string, MapNode>): Bridge[] {
  const graph = buildLinkGraph(workspace);
  const places = new Map(graph.nodes.map(({ id, pageId = "" }) => [id, nodes.get(pageId)]));
  const bridges = new Map<string, Bridge>();
  for (const { id, kind, source, target } of graph.links) {
    const [a, b] = [places.get(source), places.get(target)];
    if (kind !== "link" || !a || !b || a === b) continue;
    const pair = [a.id, b.id].sort().join(" ");
    if (!bridges.has(pair)) bridges.set(pair, { id, a, b });
  }
  return [...bridges.values()];
}

const curve = (from: Point, control: Point, to: Point) =>
  `M${from.x} ${from.y}Q${control.x} ${control.y} ${to.x} ${to.y}`;

/** Leaves the parent along its ring and reaches the page from the centre. */
export function branchPath(node: MapNode, parent: MapNode | undefined): string {
  if (!parent) return `M0 0L${node.x} ${node.y}`;
  const share = Math.hypot(parent.x, parent.y) / (Math.hypot(node.x, node.y) || 1);
  return curve(parent, { x: node.x * share, y: node.y * share }, node);
}

export const bridgePath = ({ a, b }: Bridge): string =>
  curve(a, { x: 0.3 * (a.x + b.x), y: 0.3 * (a.y + b.y) }, b);

/**
 * The page to which an arrow key leads: near, and not more than 60° beside the direction (a vector of
 * length 1).
 */
export function nearestInDirection<Node extends Point>(
  nodes: readonly Node[],
  from: Node,
  dx: number,
  dy: number,
): Node | undefined {
  let nearest: Node | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const node of nodes) {
    const [x, y] = [node.x - from.x, node.y - from.y];
    const distance = Math.hypot(x, y);
    const alignment = distance === 0 ? 0 : (x * dx + y * dy) / distance;
    if (node === from || alignment < 0.5) continue;
    const effort = distance / alignment ** 2;
    if (effort < least) [nearest, least] = [node, effort];
  }
  return nearest;
}
