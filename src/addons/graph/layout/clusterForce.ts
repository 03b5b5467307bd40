/*
 * Changes only velocities, in three passes: it averages the places of each branch, works out how
 * branches that overlap push each other, then adds pull and push to the nodes that have links.
 * Pushes are gathered on the branches first, so each pair sees the same middles. A node's group is
 * its index into the branches, which `initialize` makes.
 */
import type { LayoutNode } from "./layoutNode.ts";

interface Branch {
  x: number;
  y: number;
  size: number;
  pushX: number;
  pushY: number;
}

/** Draws the nodes of a branch together, and branches that lie upon each other apart. */
export function clusterForce(cluster: number): {
  (alpha: number): void;
  initialize(nodes: LayoutNode[]): void;
} {
  let nodes: readonly LayoutNode[] = [];
  let branches: Branch[] = [];

  const findMiddles = () => {
    for (const branch of branches) Object.assign(branch, { x: 0, y: 0, size: 0, pushX: 0, pushY: 0 });
    for (const { x, y, group } of nodes) {
      const branch = branches[group] as Branch;
      branch.x += x;
      branch.y += y;
      branch.size++;
    }
    for (const branch of branches) {
      branch.x /= branch.size || 1;
      branch.y /= branch.size || 1;
    }
  };

  const force = (alpha: number) => {
    const strength = cluster * 0.12 * alpha;
    if (strength === 0) return;
    findMiddles();
    const large = branches.filter(({ size }) => size >= 3);
    for (const [index, a] of large.entries()) {
      for (let other = index + 1; other < large.length; other++) {
        const b = large[other] as Branch;
        const [dx, dy] = [b.x - a.x, b.y - a.y];
        // Two branches with one middle would divide by zero; with 1, their dx and dy of 0 give no
        // push.
        const distance = Math.hypot(dx, dy) || 1;
        const reach = 26 * (Math.sqrt(a.size) + Math.sqrt(b.size));
        if (distance >= reach) continue;
        // The smaller branch gives way more. Sizes 4 and 9 have a reach of 130; at distance 65
        // they are pushed by 22.5 and 10 times the strength, together half the overlap.
        const push = (((reach - distance) / distance) * strength * 0.5) / (a.size + b.size);
        a.pushX -= dx * push * b.size;
        a.pushY -= dy * push * b.size;
        b.pushX += dx * push * a.size;
        b.pushY += dy * push * a.size;
      }
    }
    for (const node of nodes) {
      const branch = branches[node.group] as Branch;
      // Nodes without links count towards the middle, but are left to the ring force.
      if (node.degree === 0) continue;
      const pull = branch.size > 1 ? strength : 0;
      node.vx += (branch.x - node.x) * pull + branch.pushX;
      node.vy += (branch.y - node.y) * pull + branch.pushY;
    }
  };
  force.initialize = (all: LayoutNode[]) => {
    nodes = all;
    const count = all.reduce((most, { group }) => Math.max(most, group + 1), 0);
    branches = Array.from({ length: count }, () => ({ x: 0, y: 0, size: 0, pushX: 0, pushY: 0 }));
  };
  return force;
}
