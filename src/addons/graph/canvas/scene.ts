import { fnv1a } from "../../../model/fnv1a.ts";
import type { GraphLink, GraphNode, LinkGraph } from "../../../model/graph/linkGraph.ts";
import type { GraphPlacement } from "../graphTypes.ts";
import { nodeRadius } from "../layout/nodeRadius.ts";
import { joiningPlace, unfoldingPlace } from "../layout/startPlace.ts";

/** A node as it is drawn. It lives as long as graphs hold its id. */
export interface SceneNode {
  readonly id: string;
  data: GraphNode;
  /** Its place among the nodes. */
  index: number;
  links: SceneLink[];
  /** The top of a branch: it is always named. */
  isTop: boolean;
  colour: string;
  radius: number;
  /** Where the layout has it, in units of the graph. */
  x: number;
  y: number;
  /** Where it is drawn, in pixels of the canvas. */
  screenX: number;
  screenY: number;
  /** The radius it is drawn with: it grows and shrinks evenly. */
  shown: number;
  /** From 0 to 1: how far the node has faded in, and its name. */
  appear: number;
  named: number;
  /** The time before which it is hidden. */
  revealAt: number;
  /** Where it is in its swaying. */
  readonly phase: number;
  /** What is written below it, as it was measured. */
  label: { text: string; halfWidth: number; direction: "ltr" | "rtl" } | null;
}

export interface SceneLink {
  readonly kind: GraphLink["kind"];
  readonly source: SceneNode;
  readonly target: SceneNode;
  /** It leads from one branch to another. */
  readonly isBridge: boolean;
}

export interface Scene {
  readonly nodes: readonly SceneNode[];
  readonly links: readonly SceneLink[];
  readonly byId: ReadonlyMap<string, SceneNode>;
}

export const emptyScene: Scene = { nodes: [], links: [], byId: new Map() };

interface SceneOptions extends Pick<GraphPlacement, "positions"> {
  nodeSize: number;
  /** A first graph without places unfolds from its middle. */
  isUnfolding: boolean;
  now: number;
}

interface NextScene {
  scene: Scene;
  /** The place of each node in the scene before, or -1. */
  before: Int32Array<ArrayBuffer>;
  /** How many nodes had no place yet, there or in the stored layout. */
  newcomers: number;
}

const isPlace = (place: unknown): place is readonly [number, number] =>
  Array.isArray(place) && place.length === 2 && place.every(Number.isFinite);

function newNode(data: GraphNode, index: number, revealAt: number): SceneNode {
  return {
    ...{ id: data.id, data, index, links: [], isTop: false, colour: "", radius: 0, label: null },
    ...{ x: 0, y: 0, screenX: 0, screenY: 0, shown: 0, appear: 0, named: 0, revealAt },
    phase: (fnv1a(data.id) % 6283) / 1000,
  };
}

export const otherEnd = ({ source, target }: SceneLink, node: SceneNode): SceneNode =>
  source === node ? target : source;

function connect(graph: LinkGraph, byId: Scene["byId"]): SceneLink[] {
  const links: SceneLink[] = [];
  for (const { kind, source: from, target: to } of graph.links) {
    const [source, target] = [byId.get(from), byId.get(to)];
    if (!source || !target) continue;
    const link = { kind, source, target, isBridge: source.data.group !== target.data.group };
    links.push(link);
    source.links.push(link);
    target.links.push(link);
  }
  return links;
}

/** Goes on from one graph to the next: what both hold keeps its place and what has been drawn of it. */
export function nextScene(
  last: Scene,
  graph: LinkGraph,
  { positions = {}, nodeSize, isUnfolding, now }: SceneOptions,
): NextScene {
  const count = graph.nodes.length;
  const isFirst = last.nodes.length === 0;
  const before = new Int32Array(count).fill(-1);
  const newcomers = new Set<SceneNode>();
  const branches = new Set<string>();
  const nodes = graph.nodes.map((data, index) => {
    if (data.kind === "page" && data.pageId !== data.group) branches.add(data.group);
    const known = last.byId.get(data.id);
    if (known) {
      before[index] = known.index;
      return Object.assign(known, { data, index, links: [], label: null });
    }
    const node = newNode(data, index, isFirst ? now + Math.min(600, 4 * index) : now);
    const stored = Object.hasOwn(positions, data.id) ? positions[data.id] : undefined;
    if (isPlace(stored)) [node.x, node.y] = stored;
    else newcomers.add(node);
    return node;
  });
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const links = connect(graph, byId);
  const isUnplaced = isFirst && newcomers.size === count;
  const joined = new Map<SceneNode, number>();
  for (const node of nodes) {
    const { data, index } = node;
    node.radius = nodeRadius(data, node.links.length, nodeSize);
    node.isTop = data.kind === "page" && data.pageId === data.group && branches.has(data.group);
    if (!newcomers.has(node)) continue;
    if (isUnplaced && isUnfolding) {
      [node.x, node.y] = unfoldingPlace(data, index, count);
      continue;
    }
    const neighbour = node.links.map((link) => otherEnd(link, node)).find((other) => !newcomers.has(other));
    const others = (neighbour && joined.get(neighbour)) ?? 0;
    if (neighbour) joined.set(neighbour, others + 1);
    const beside = neighbour && { place: [neighbour.x, neighbour.y] as const, others };
    [node.x, node.y] = joiningPlace(data, index, count, beside);
  }
  return { scene: { nodes, links, byId }, before, newcomers: newcomers.size };
}
