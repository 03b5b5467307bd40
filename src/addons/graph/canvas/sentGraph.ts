import { edgeStyles } from "../edgeStyles.ts";
import type { SentGraph } from "../layout/layoutMessages.ts";
import type { Scene, SceneNode } from "./scene.ts";

export const radiiOf = ({ nodes }: Scene) => Float32Array.from(nodes, ({ radius }) => radius);

/** What the layout has to know of a scene. */
export function sentGraph(scene: Scene, before: SentGraph["before"], pinned: SceneNode | null): SentGraph {
  const { nodes, links } = scene;
  const groups = new Map<string, number>();
  for (const { data } of nodes) if (!groups.has(data.group)) groups.set(data.group, groups.size);
  return {
    before,
    starts: Float32Array.from(nodes.flatMap(({ x, y }) => [x, y])),
    radii: radiiOf(scene),
    groups: Int32Array.from(nodes, ({ data }) => groups.get(data.group) ?? 0),
    ends: Int32Array.from(links.flatMap(({ source, target }) => [source.index, target.index])),
    lengths: Float32Array.from(links, ({ kind }) => edgeStyles[kind].length),
    pinned: pinned?.index ?? -1,
  };
}
