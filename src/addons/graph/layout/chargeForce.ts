import type { LayoutNode } from "./layoutNode.ts";

/** What is so far away and so narrow counts as one point (Barnes and Hut). */
const accuracy = 0.9 ** 2;
const reach = 900;
/** Nodes that lie on one spot would divide their cell for ever. */
const maxDepth = 28;

/**
 * Every node pushes the others away, the farther the less, up to 900 units. It is the repulsion of `d3-force` on
 * plain arrays: with thousands of nodes this is nearly all that a layout does, and a third of the time.
 */
export function chargeForce(strengthOf: (node: LayoutNode) => number): {
  (alpha: number): void;
  initialize(nodes: LayoutNode[]): void;
} {
  let nodes: readonly LayoutNode[] = [];
  let strengths = new Float64Array(0);
  let places = new Float64Array(0);
  /** The next node on the same spot, or -1. */
  let beside = new Int32Array(0);
  /** Four for each cell: 0 is empty, a positive number a cell, a negative one the node before -1. */
  let quarters = new Int32Array(0);
  /** Four for each cell: the middle of what it holds, how strongly that pushes, and how wide it is. */
  let cells = new Float64Array(0);
  let cellCount = 0;
  let steps = 0;
  const stack = new Int32Array(4 * (maxDepth + 2));

  const addCell = (width: number): number => {
    const cell = cellCount++;
    if (4 * cell >= quarters.length) {
      const wider = new Int32Array(2 * quarters.length + 64);
      wider.set(quarters);
      quarters = wider;
      const larger = new Float64Array(wider.length);
      larger.set(cells);
      cells = larger;
    }
    quarters.fill(0, 4 * cell, 4 * cell + 4);
    cells[4 * cell + 3] = width;
    return cell;
  };

  const insert = (node: number, left: number, top: number, size: number) => {
    const [x, y] = [places[2 * node] as number, places[2 * node + 1] as number];
    let [cell, x0, y0, width] = [0, left, top, size];
    for (let depth = 0; ; depth++) {
      width /= 2;
      const quarter = (x >= x0 + width ? 1 : 0) + (y >= y0 + width ? 2 : 0);
      if (quarter & 1) x0 += width;
      if (quarter & 2) y0 += width;
      const slot = 4 * cell + quarter;
      const held = quarters[slot] as number;
      if (held > 0) {
        cell = held;
        continue;
      }
      if (held === 0) {
        quarters[slot] = -node - 1;
        return;
      }
      const other = -held - 1;
      const isSameSpot = places[2 * other] === x && places[2 * other + 1] === y;
      if (isSameSpot || depth >= maxDepth) {
        beside[node] = beside[other] as number;
        beside[other] = node;
        return;
      }
      // The one that was here first goes one cell down, and this one tries again there.
      const inner = addCell(width);
      quarters[slot] = inner;
      const [otherX, otherY] = [places[2 * other] as number, places[2 * other + 1] as number];
      const half = width / 2;
      quarters[4 * inner + (otherX >= x0 + half ? 1 : 0) + (otherY >= y0 + half ? 2 : 0)] = held;
      cell = inner;
    }
  };

  /** A cell is younger than the one around it: going backwards, what a cell holds is always known. */
  const sumUp = () => {
    for (let cell = cellCount - 1; cell >= 0; cell--) {
      let [sum, x, y] = [0, 0, 0];
      for (let quarter = 0; quarter < 4; quarter++) {
        const held = quarters[4 * cell + quarter] as number;
        if (held > 0) {
          const strength = cells[4 * held + 2] as number;
          sum += strength;
          x += strength * (cells[4 * held] as number);
          y += strength * (cells[4 * held + 1] as number);
        } else if (held < 0) {
          for (let node = -held - 1; node >= 0; node = beside[node] as number) {
            const strength = strengths[node] as number;
            sum += strength;
            x += strength * (places[2 * node] as number);
            y += strength * (places[2 * node + 1] as number);
          }
        }
      }
      cells[4 * cell] = x / sum;
      cells[4 * cell + 1] = y / sum;
      cells[4 * cell + 2] = sum;
    }
  };

  const push = (node: LayoutNode, index: number, alpha: number) => {
    const [x, y] = [places[2 * index] as number, places[2 * index + 1] as number];
    let [pushX, pushY] = [0, 0];
    const add = (dx: number, dy: number, strength: number) => {
      const square = dx * dx + dy * dy;
      const share = strength / (square < 1 ? Math.sqrt(square) : square);
      pushX += dx * share;
      pushY += dy * share;
    };
    let top = 0;
    stack[top++] = 0;
    while (top > 0) {
      const cell = 4 * (stack[--top] as number);
      const [dx, dy] = [(cells[cell] as number) - x, (cells[cell + 1] as number) - y];
      const width = cells[cell + 3] as number;
      const square = dx * dx + dy * dy;
      if (width * width < accuracy * square) {
        if (square < reach * reach) add(dx, dy, cells[cell + 2] as number);
        continue;
      }
      for (let quarter = 0; quarter < 4; quarter++) {
        const held = quarters[cell + quarter] as number;
        if (held > 0) stack[top++] = held;
        else if (held < 0) {
          for (let other = -held - 1; other >= 0; other = beside[other] as number) {
            if (other === index) continue;
            const [toX, toY] = [(places[2 * other] as number) - x, (places[2 * other + 1] as number) - y];
            const strength = strengths[other] as number;
            // Two on one spot part in opposite directions, the same each time.
            if (toX === 0 && toY === 0) {
              const side = Math.sign(other - index);
              add(side, side * ((other + index) % 3), strength);
            } else if (toX * toX + toY * toY < reach * reach) add(toX, toY, strength);
          }
        }
      }
    }
    node.vx += pushX * alpha;
    node.vy += pushY * alpha;
  };

  const force = (alpha: number) => {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const [index, { x, y }] of nodes.entries()) {
      places[2 * index] = x;
      places[2 * index + 1] = y;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y);
    }
    if (nodes.length < 2) return;
    beside.fill(-1);
    cellCount = 0;
    // The borders of the cells lie elsewhere at each step: nodes would line up along them.
    steps++;
    const extent = Math.max(right - left, bottom - top, 1);
    const shiftX = extent * ((steps * 0.618) % 1);
    const shiftY = extent * ((steps * 0.755) % 1);
    const size = 2.001 * extent;
    addCell(size);
    for (let index = 0; index < nodes.length; index++) insert(index, left - shiftX, top - shiftY, size);
    sumUp();
    for (const [index, node] of nodes.entries()) push(node, index, alpha);
  };
  force.initialize = (all: LayoutNode[]) => {
    nodes = all;
    strengths = Float64Array.from(all, strengthOf);
    places = new Float64Array(2 * all.length);
    beside = new Int32Array(all.length);
  };
  return force;
}
