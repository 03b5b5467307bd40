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

/** Every two nodes, the earlier one first. */
const pairsOf = <Node>(nodes: readonly Node[]): { a: Node; b: Node }[] =>
  nodes.flatMap((a, index) => nodes.slice(index + 1).map((b) => ({ a, b })));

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
    const [homeX, homeY] = [430 * Math.cos(angle), 270 * Math.sin(angle)];
    const [x, y] = [homeX + 30 * Math.cos(2.4 * index), homeY + 30 * Math.sin(2.4 * index)];
    return { homeX, homeY, x, y, vx: 0, vy: 0 };
  });
  const movingOf = (node: Node) => moving[nodes.indexOf(node)];
  const springs = edges.flatMap(([from, to]) => {
    const [a, b] = [movingOf(from), movingOf(to)];
    return a && b ? [{ a, b }] : [];
  });
  const pairs = pairsOf(moving);

  for (let step = 0; step < steps; step += 1) {
    for (const node of moving) {
      node.vx = (node.homeX - node.x) * 0.06;
      node.vy = (node.homeY - node.y) * 0.06;
    }
    for (const { a, b } of pairs) {
      const dx = a.x - b.x;
      const dy = a.y - b.y;
      const squared = Math.max(dx * dx + dy * dy, 80);
      push(a, b, dx, dy, 3200 / (squared * Math.sqrt(squared)));
    }
    for (const { a, b } of springs) {
      const dx = b.x - a.x;
      const dy = b.y - a.y;
      const distance = Math.hypot(dx, dy) || 1;
      push(a, b, dx, dy, ((distance - 100) / distance) * 0.012);
    }
    const heat = 1 - step / steps;
    for (const node of moving) {
      node.x += node.vx * heat;
      node.y += node.vy * heat;
    }
  }
  for (const [index, node] of nodes.entries()) {
    node.x = moving[index]?.x ?? 0;
    node.y = moving[index]?.y ?? 0;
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
  const pairs = pairsOf(nodes).map(({ a, b }) => ({ a, b, width: (widthOf(a) + widthOf(b)) / 2 }));
  let hasMoved = true;
  for (let pass = 0; hasMoved && pass < 300; pass += 1) {
    hasMoved = false;
    for (const { a, b, width } of pairs) {
      const dx = b.x - a.x;
      const dy = b.y - a.y;
      const across = width - Math.abs(dx);
      const down = lineHeight - Math.abs(dy);
      if (across <= 0 || down <= 0) continue;
      hasMoved = true;
      const [axis, overlap, direction] =
        across < down ? (["x", across, dx] as const) : (["y", down, dy] as const);
      const half = direction < 0 ? -overlap / 2 : overlap / 2;
      a[axis] -= half;
      b[axis] += half;
    }
  }
}
