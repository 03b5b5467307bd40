/*
 * Gives each group of nodes its colour, as a light or a dark variant. A few groups have fixed
 * colours; the others are numbered by age, and their number picks from the palette.
 */
import { fnv1a } from "../../../model/fnv1a.ts";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";

/** In a light and in a dark interface. */
type Colour = readonly [light: string, dark: string];

const palette: readonly Colour[] = [
  ["#337ea9", "#529cca"],
  ["#9065b0", "#9a6dd7"],
  ["#448361", "#4dab9a"],
  ["#d9730d", "#ffa344"],
  ["#c14c8a", "#e255a1"],
  ["#9f6b53", "#ba856f"],
  ["#cb912f", "#ffdc49"],
  ["#d44c47", "#ff7369"],
  ["#2a9d8f", "#4fd1c5"],
  ["#5b6bd6", "#8b9cff"],
];

const ownColours: Readonly<Record<string, Colour>> = {
  people: ["#c14c8a", "#e255a1"],
  dates: ["#cb912f", "#ffdc49"],
  web: ["#787774", "#9b9a97"],
};

/** The place of each branch among all, the oldest first: it keeps its colour while others come. */
export type GroupSlots = ReadonlyMap<string, number>;

export function groupSlots(nodes: readonly GraphNode[]): GroupSlots {
  const begun = new Map<string, number>();
  for (const { group, createdAt } of nodes) {
    // A group begins with its oldest node, whatever the order of the nodes. Groups with fixed
    // colours take up no slot.
    if (!Object.hasOwn(ownColours, group))
      begun.set(group, Math.min(begun.get(group) ?? Infinity, createdAt));
  }
  // Equal times are settled by name, so the same groups get the same slots each time.
  const groups = Array.from(begun).sort(([a, timeA], [b, timeB]) => timeA - timeB || (a < b ? -1 : 1));
  return new Map(groups.map(([group], slot) => [group, slot]));
}

export function groupColour(group: string, slots: GroupSlots, isDark: boolean): string {
  const own = Object.hasOwn(ownColours, group) ? ownColours[group] : undefined;
  // Slots wrap around: slot 12 shares the colour of slot 2. A group without a slot is placed by
  // its hash, which stays the same too.
  const colour = own ?? palette[(slots.get(group) ?? fnv1a(group)) % palette.length];
  return colour?.[isDark ? 1 : 0] ?? "";
}
