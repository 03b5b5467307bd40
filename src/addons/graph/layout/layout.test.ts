/*
 * Checks the charge force against a plain sum over pairs, and whole layouts by stepping them until
 * they rest. Helpers build a graph from pairs of indexes and run it directly, without a worker or
 * timer. Starts follow from the index alone, so a run can be repeated exactly.
 */
import { expect, test } from "vitest";
import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import type { GraphSettings } from "../graphTypes.ts";
import { chargeForce } from "./chargeForce.ts";
import { isLarge, startingHeat } from "./heat.ts";
import type { SentGraph } from "./layoutMessages.ts";
import type { LayoutNode } from "./layoutNode.ts";
import { nodeRadius } from "./nodeRadius.ts";
import { RunningLayout } from "./RunningLayout.ts";
import { joiningPlace, unfoldingPlace } from "./startPlace.ts";

const settings: GraphSettings = {
  ...{ center: 0.35, repel: 0.55, linkStrength: 0.6, linkDistance: 0.5, cluster: 0.4, nodeSize: 0.5 },
  ...{ linkWidth: 0.5, labelZoom: 0.5, arrows: true, motion: true },
};

/** A graph of so many nodes, linked by these pairs; the first third is one branch. */
function sent(count: number, ends: number[], rest: Partial<SentGraph> = {}): SentGraph {
  // All nodes are new and begin at whole numbers from -50 to 50: -50, -13, 24, -40 and so on.
  // `rest` comes last and so replaces any of this.
  return {
    before: new Int32Array(count).fill(-1),
    starts: Float32Array.from({ length: 2 * count }, (_, index) => ((index * 37) % 101) - 50),
    radii: new Float32Array(count).fill(8),
    groups: Int32Array.from({ length: count }, (_, index) => (index < count / 3 ? 0 : 1)),
    ends: Int32Array.from(ends),
    lengths: new Float32Array(ends.length / 2).fill(1),
    pinned: -1,
    ...rest,
  };
}

function layOut(graph: SentGraph): RunningLayout {
  const layout = new RunningLayout();
  layout.take({ type: "show", graph, settings, heat: 1, isSettled: false });
  return cool(layout);
}

/**
 * A held node keeps a layout moving, so this throws unless the drag was released first.
 */
function cool(layout: RunningLayout): RunningLayout {
  for (let steps = 0; layout.isMoving; steps++) {
    layout.step();
    if (steps > 400) throw new Error("The layout does not come to rest");
  }
  return layout;
}

const placeOf = (layout: RunningLayout, node: number) => [...layout.places().slice(2 * node, 2 * node + 2)];
/**
 * Without b it measures from the middle, as the missing place falls back to 0, 0.
 */
const distance = (layout: RunningLayout, a: number, b = -1) => {
  const [x = 0, y = 0] = placeOf(layout, a);
  const [otherX = 0, otherY = 0] = b < 0 ? [] : placeOf(layout, b);
  return Math.hypot(x - otherX, y - otherY);
};
/**
 * Four nodes give 0, 1, 1, 2, 2, 3: each is linked to the next.
 */
const chain = (count: number) => Array.from({ length: 2 * (count - 1) }, (_, index) => (index + 1) >> 1);

test("every node pushes every other, as if each pair were counted", () => {
  const nodes = Array.from({ length: 400 }, (_, index): LayoutNode => {
    // No two x are equal, so no nodes share a spot, and none lie farther apart than about 861,
    // within the reach of 900. The plain sum below can leave out both cases.
    const [x, y] = [((index * 7919) % 613) - 300, ((index * 104_729) % 607) - 300];
    return { x, y, vx: 0, vy: 0, radius: 4 + (index % 9), degree: 1, group: 0 };
  });
  const strengthOf = ({ radius }: LayoutNode) => -30 * radius;
  const force = chargeForce(strengthOf);
  force.initialize(nodes);
  force(1);
  let [error, size] = [0, 0];
  for (const node of nodes) {
    let [x, y] = [0, 0];
    for (const other of nodes) {
      const [dx, dy] = [other.x - node.x, other.y - node.y];
      const square = dx * dx + dy * dy;
      if (square === 0) continue;
      x += (dx * strengthOf(other)) / square;
      y += (dy * strengthOf(other)) / square;
    }
    // Far cells count as one point, so single pushes are a little off: the limit of 3 % holds for
    // the sum over all nodes.
    error += Math.hypot(node.vx - x, node.vy - y);
    size += Math.hypot(x, y);
  }
  expect(error / size).toBeLessThan(0.03);

  // On one spot, with radii 4 and 5, the first gets -75 and the second 60: the sign comes from
  // their order, the size from the other's strength.
  const pair = nodes.slice(0, 2).map((node) => Object.assign(node, { x: 5, y: 5, vx: 0, vy: 0 }));
  force.initialize(pair);
  force(1);
  expect(pair[0]?.vx).toBeLessThan(0);
  expect(pair[1]?.vx).toBeGreaterThan(0);
});

test("the same graph is laid out the same way each time, and branches lie apart", () => {
  const graph = sent(30, chain(30));
  const layout = layOut(graph);
  expect(layOut(graph).places()).toEqual(layout.places());
  expect(distance(layout, 0, 1)).toBeLessThan(distance(layout, 0, 29));
  // 16 is twice the radius of 8: linked neighbours do not overlap.
  for (let node = 1; node < 30; node++) expect(distance(layout, node - 1, node)).toBeGreaterThan(16);
});

test("what has no links lies on a ring around the others", () => {
  const layout = layOut(sent(12, []));
  // The ring has a radius of 220, but the pull to the middle works against it: strengths of 0.09
  // and 0.0375 balance near 155, before the nodes push each other.
  for (let node = 0; node < 12; node++) expect(distance(layout, node)).toBeGreaterThan(150);
});

test("a graph that grows keeps its places, and a dragged centre returns to the middle", () => {
  const layout = layOut(sent(10, chain(10), { pinned: 4 }));
  expect(placeOf(layout, 4)).toEqual([0, 0]);
  const before = placeOf(layout, 9);
  // The new node comes first, so the old ones move up by one index: the centre from 4 to 5, the
  // last from 9 to 10.
  const grown = sent(11, chain(11), { pinned: 5, before: Int32Array.from({ length: 11 }, (_, i) => i - 1) });
  layout.take({ type: "show", graph: grown, settings, heat: 0.05, isSettled: false });
  expect(placeOf(layout, 10)).toEqual(before);

  layout.take({ type: "hold", node: 5, x: 300, y: -40 });
  for (let steps = 0; steps < 20; steps++) layout.step();
  expect(placeOf(layout, 5)).toEqual([300, -40]);
  // The drag holds it at 0.25; without that target, 20 steps would have cooled it to about 0.16.
  expect(layout.heat).toBeGreaterThan(0.2);
  layout.take({ type: "release" });
  expect(placeOf(cool(layout), 5)).toEqual([0, 0]);
});

test("thousands of nodes come to rest in 200 steps", () => {
  const layout = new RunningLayout();
  const graph = sent(1200, chain(1200));
  layout.take({ type: "show", graph, settings, heat: 1, isSettled: false });
  let steps = 0;
  for (; layout.isMoving; steps++) layout.step();
  // The heat is due at 0.002 after 200 steps; rounding can leave it just above, which takes one
  // more.
  expect(steps).toBeLessThanOrEqual(201);
});

test("a stored layout rests, and a new link moves a large graph little", () => {
  expect(isLarge(1000)).toBe(false);
  // Fewer newcomers than a tenth, here 500, move a large graph by 0.05; 900 of them give 0.35, as
  // in a small one.
  const heats = [
    startingHeat(5000, 0, true),
    startingHeat(5000, 5000, true),
    startingHeat(5000, 3, true),
    startingHeat(5000, 0, false),
    startingHeat(5000, 900, false),
    startingHeat(50, 0, false),
  ];
  expect(heats).toEqual([0, 1, 0.05, 0.05, 0.35, 0.35]);
});

test("nodes begin on the side of their branch, and new ones beside what they are linked with", () => {
  const node: GraphNode = {
    ...{ id: "page:a", kind: "page", label: "A", icon: "", group: "a", path: [] },
    ...{ createdAt: 0, updatedAt: 0, inbound: 0, outbound: 0 },
  };
  const near = (place: readonly [number, number], x: number, y: number) =>
    Math.hypot(place[0] - x, place[1] - y);
  expect(unfoldingPlace(node, 0, 100)).toEqual(unfoldingPlace({ ...node, label: "B" }, 0, 100));
  expect(near(unfoldingPlace(node, 3, 100), 0, 0)).toBeLessThan(50 + 9);
  const beside = (others: number) => joiningPlace(node, 3, 100, { place: [500, 20], others });
  expect(near(beside(0), 500, 20)).toBeLessThan(30 + 15);
  expect(near(beside(10_000), 500, 20)).toBeGreaterThan(1000);
  // Without a neighbour a new node lands outside, while unfolding with the same numbers stays
  // within 59 of the middle.
  expect(near(joiningPlace(node, 3, 100), 0, 0)).toBeGreaterThan(90);
});

test("nodes are as large as what touches them", () => {
  const radius = (kind: GraphNode["kind"], daily = false) =>
    Math.round(100 * nodeRadius({ kind, daily } as GraphNode, 4, 0.5)) / 100;
  // Against a plain page, a daily one has about 0.8 of the radius, a record 0.7, a database or web
  // node 0.85.
  const all = [radius("page"), radius("page", true), radius("record"), radius("database"), radius("web")];
  expect(all).toEqual([10.12, 8.1, 7.08, 8.6, 8.6]);
});
