import type { SimulationNodeDatum } from "d3-force";

/** A node as the forces know it. */
export interface LayoutNode extends SimulationNodeDatum {
  x: number;
  y: number;
  vx: number;
  vy: number;
  radius: number;
  /** How many links touch it. */
  degree: number;
  /** The number of its branch. */
  group: number;
}

export interface LayoutLink {
  source: LayoutNode;
  target: LayoutNode;
  /** How long its kind is, against others. */
  length: number;
}
