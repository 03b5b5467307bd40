/** An article on the map. */
export interface MapNode {
  title: string;
  /** The place of its section among all. */
  group: number;
  x: number;
  y: number;
}

export type MapEdge<Node extends MapNode> = readonly [Node, Node];

const steps = 450;
const lineHeight = 36;

/** Runs over every two nodes, the earlier one first. */
function forPairs<Node>(nodes: readonly Node[], run: (one: Node, other: Node) => void): void {
  for (const [index, one] of nodes.entries()) for (const other of nodes.slice(index + 1)) run(one, other);
}

/**
 * Gives every node its place: near those of its section, near those that it is linked with, and with room for its
 * title. Nothing in it is left to chance, so that the map is the same for everybody.
 */
export function settle<Node extends MapNode>(
  nodes: readonly Node[],
  edges: readonly MapEdge<Node>[],
  groupCount: number,
): void {
  const moving = nodes.map((node, index) => {
    const angle = (node.group / groupCount) * 2 * Math.PI - Math.PI / 2;
    const home = { x: 430 * Math.cos(angle), y: 270 * Math.sin(angle) };
    node.x = home.x + 30 * Math.cos(2.4 * index);
    node.y = home.y + 30 * Math.sin(2.4 * index);
    return { node, home, vx: 0, vy: 0 };
  });
  const movingOf = new Map(moving.map((entry) => [entry.node, entry]));
  const springs = edges.flatMap(([from, to]) => {
    const [a, b] = [movingOf.get(from), movingOf.get(to)];
    return a && b ? [[a, b] as const] : [];
  });

  for (let step = 0; step < steps; step += 1) {
    for (const entry of moving) {
      entry.vx = (entry.home.x - entry.node.x) * 0.06;
      entry.vy = (entry.home.y - entry.node.y) * 0.06;
    }
    forPairs(moving, (a, b) => {
      const dx = a.node.x - b.node.x;
      const dy = a.node.y - b.node.y;
      const squared = Math.max(dx * dx + dy * dy, 80);
      push(a, b, dx, dy, 3200 / (squared * Math.sqrt(squared)));
    });
    for (const [a, b] of springs) {
      const dx = b.node.x - a.node.x;
      const dy = b.node.y - a.node.y;
      const distance = Math.hypot(dx, dy) || 1;
      push(a, b, dx, dy, ((distance - 100) / distance) * 0.012);
    }
    const heat = 1 - step / steps;
    for (const { node, vx, vy } of moving) {
      node.x += vx * heat;
      node.y += vy * heat;
    }
  }
  makeRoom(nodes);
}

interface Speed {
  vx: number;
  vy: number;
}

/** Moves two nodes by the same force, one along it and the other against it. */
function push(a: Speed, b: Speed, dx: number, dy: number, force: number): void {
  a.vx += dx * force;
  a.vy += dy * force;
  b.vx -= dx * force;
  b.vy -= dy * force;
}

/** Moves nodes apart until no title covers another. */
function makeRoom(nodes: readonly MapNode[]): void {
  const widthOf = ({ title }: MapNode) => 6.3 * title.length + 10;
  let hasMoved = true;
  for (let pass = 0; hasMoved && pass < 300; pass += 1) {
    hasMoved = false;
    forPairs(nodes, (a, b) => {
      const dx = b.x - a.x;
      const dy = b.y - a.y;
      const across = (widthOf(a) + widthOf(b)) / 2 - Math.abs(dx);
      const down = lineHeight - Math.abs(dy);
      if (across <= 0 || down <= 0) return;
      hasMoved = true;
      const [axis, overlap, direction] =
        across < down ? (["x", across, dx] as const) : (["y", down, dy] as const);
      const half = direction < 0 ? -overlap / 2 : overlap / 2;
      a[axis] -= half;
      b[axis] += half;
    });
  }
}
