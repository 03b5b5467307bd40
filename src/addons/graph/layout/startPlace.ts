import { fnv1a } from "../../../model/fnv1a.ts";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";

type Place = readonly [x: number, y: number];

const around = ([x, y]: Place, angle: number, distance: number): Place => [
  x + Math.cos(angle) * distance,
  y + Math.sin(angle) * distance,
];

const middle: Place = [0, 0];

const branchAngle = (group: string) => ((fnv1a(group) % 360) * Math.PI) / 180;

/** Where a node lies before a new graph unfolds: near the middle, and on the side of its branch. */
export function unfoldingPlace({ id, group }: GraphNode, index: number, count: number): Place {
  const angle = branchAngle(group) + (index % 11) * 0.21;
  const distance = Math.sqrt(count) * 5 * (0.35 + ((fnv1a(id) % 100) / 100) * 0.65);
  const jitter = (fnv1a(`${id}${index}`) % 13) - 6;
  return around([jitter, jitter], angle, distance);
}

/** So many new nodes beside one lie together; more would burst apart, and begin around it instead. */
const crowd = 6;

/**
 * Where a node begins that joins a graph: beside the first one it is linked with, which `others` did before it, or
 * out where its branch lies.
 */
export function joiningPlace(
  { id, group }: GraphNode,
  index: number,
  count: number,
  neighbour?: { place: Place; others: number },
): Place {
  const angle = branchAngle(group) + (index % 7) * 0.12;
  const far = Math.sqrt(count) * 28 * (0.4 + ((fnv1a(id) % 100) / 100) * 0.6);
  const { place = middle, others = 0 } = neighbour ?? {};
  // Turned by the golden angle each time, they fill a circle evenly.
  const [x, y] =
    others >= crowd
      ? around(place, others * 2.399963, 12 * Math.sqrt(others))
      : around(place, angle, neighbour ? 30 : far);
  return [x + (fnv1a(id) % 21) - 10, y + (fnv1a(`${id}y`) % 21) - 10];
}
