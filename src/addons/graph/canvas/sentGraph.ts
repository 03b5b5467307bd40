/*
 * Flattens a scene into number arrays for the layout. Starts and ends take two numbers each, in
 * the order of nodes and links. Ends and the pinned node name a node by its `index`, which
 * therefore has to be its place in `nodes`.
 */
import { edgeStyles } from "../edgeStyles.ts";
import type { SentGraph } from "../layout/layoutMessages.ts";
import type { Scene, SceneNode } from "./scene.ts";

export const radiiOf = ({ nodes }: Scene) => Float32Array.from(nodes, ({ radius }) => radius);

/** What the layout has to know of a scene. */
export function sentGraph(scene: Scene, before: SentGraph["before"], pinned: SceneNode | null): SentGraph {
  const { nodes, links } = scene;
  const groups = new Map<string, number>();
  // Groups are numbered from 0 as they first appear: b, a, b becomes 0, 1, 0.
  for (const { data } of nodes) if (!groups.has(data.group)) groups.set(data.group, groups.size);
  const starts = new Float32Array(2 * nodes.length);
  for (const [index, { x, y }] of nodes.entries()) starts.set([x, y], 2 * index);
  const ends = new Int32Array(2 * links.length);
  for (const [index, { source, target }] of links.entries())
    ends.set([source.index, target.index], 2 * index);
  return {
    before,
    starts,
    radii: radiiOf(scene),
    groups: Int32Array.from(nodes, ({ data }) => groups.get(data.group) ?? 0),
    ends,
    lengths: Float32Array.from(links, ({ kind }) => edgeStyles[kind].length),
    pinned: pinned?.index ?? -1,
  };
}
