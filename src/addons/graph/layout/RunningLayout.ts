/*
 * Runs a d3 simulation by hand, for one graph at a time. `take` changes what is simulated, `step`
 * moves it on and `places` reads the result; the caller steps while `isMoving` holds. A graph has
 * to be shown before settings or a drag have nodes to act on. Node objects outlive a change of
 * graph, which is how places are kept.
 */
import { forceSimulation } from "d3-force";
import type { GraphSettings } from "../graphTypes.ts";
import { applyForces } from "./applyForces.ts";
import { isLarge, restingHeat } from "./heat.ts";
import type { LayoutRequest, SentGraph } from "./layoutMessages.ts";
import type { LayoutLink, LayoutNode } from "./layoutNode.ts";

/** While somebody drags a node, the others make room; among thousands only those beside it. */
const dragHeat = (count: number) => (isLarge(count) ? 0.05 : 0.25);

/** The forces at work on one graph, step by step. */
export class RunningLayout {
  /**
   * d3 starts a timer with each simulation; stopped, it moves only by `step`. At heat 0 it rests
   * until a request warms it.
   */
  readonly #simulation = forceSimulation<LayoutNode, LayoutLink>([])
    .stop()
    .alpha(0)
    .alphaMin(restingHeat)
    .velocityDecay(0.38);
  #links: LayoutLink[] = [];
  #pinned: LayoutNode | undefined;
  #held: LayoutNode | undefined;

  get heat(): number {
    return this.#simulation.alpha();
  }

  get isMoving(): boolean {
    return this.heat > restingHeat || this.#held !== undefined;
  }

  step(): void {
    this.#simulation.tick();
  }

  /** x and y of each node. */
  places(): Float32Array<ArrayBuffer> {
    const nodes = this.#simulation.nodes();
    const places = new Float32Array(2 * nodes.length);
    for (const [index, { x, y }] of nodes.entries()) {
      places[2 * index] = x;
      places[2 * index + 1] = y;
    }
    return places;
  }

  take(request: Exclude<LayoutRequest, { type: "pause" | "end" }>): void {
    switch (request.type) {
      case "show":
        this.#show(request.graph, request.settings);
        break;
      case "settings":
        // Radii come first, as the charge and collision forces read them once, when they are set
        // up.
        for (const [index, node] of this.#simulation.nodes().entries())
          node.radius = request.radii[index] ?? node.radius;
        applyForces(this.#simulation, this.#links, request.settings);
        break;
      case "hold":
        this.#hold(request.node, request.x, request.y);
        break;
      case "release":
        this.#release();
        break;
    }
    if ("heat" in request) this.#warm(request.heat);
  }

  #warm(heat: number): void {
    this.#simulation.alpha(Math.max(this.heat, heat));
  }

  #show(graph: SentGraph, settings: GraphSettings): void {
    const before = this.#simulation.nodes();
    // `before` holds each node's index in the last graph. -1 finds nothing there, so a node is
    // made at its start; a known one keeps its place and speed, while its degree is counted afresh
    // below.
    const nodes = Array.from(graph.before, (place, index): LayoutNode => {
      const known = before[place];
      const [radius, group] = [graph.radii[index] ?? 0, graph.groups[index] ?? 0];
      if (known) return Object.assign(known, { radius, group, degree: 0, fx: null, fy: null });
      const [x, y] = [graph.starts[2 * index] ?? 0, graph.starts[2 * index + 1] ?? 0];
      return { x, y, vx: 0, vy: 0, radius, group, degree: 0 };
    });
    this.#links = Array.from(graph.lengths, (length, index) => {
      const source = nodes[graph.ends[2 * index] ?? 0] as LayoutNode;
      const target = nodes[graph.ends[2 * index + 1] ?? 0] as LayoutNode;
      source.degree++;
      target.degree++;
      return { source, target, length };
    });
    this.#held = undefined;
    this.#pinned = nodes[graph.pinned];
    if (this.#pinned) Object.assign(this.#pinned, { fx: 0, fy: 0 });
    // Each step multiplies the heat by this. From 1, a large graph reaches 0.002 in 200 steps; a
    // small one takes about 270, on its way to 0.001 after 300.
    const cooling = isLarge(nodes.length) ? restingHeat ** (1 / 200) : 0.001 ** (1 / 300);
    // The forces of the graph before would look at the new nodes first.
    for (const name of ["link", "charge", "collide", "x", "y", "cluster", "orphans"])
      this.#simulation.force(name, null);
    this.#simulation
      .nodes(nodes)
      .alphaTarget(0)
      .alphaDecay(1 - cooling);
    applyForces(this.#simulation, this.#links, settings);
  }

  #hold(index: number, x: number, y: number): void {
    const nodes = this.#simulation.nodes();
    const node = nodes[index];
    if (!node) return;
    this.#held = Object.assign(node, { fx: x, fy: y });
    const heat = dragHeat(nodes.length);
    // The target keeps the heat from falling below this while the drag lasts; warming lifts it
    // there at once.
    this.#simulation.alphaTarget(heat);
    this.#warm(heat);
  }

  #release(): void {
    // A dragged centre is fixed at 0 again; null sets another node free.
    const middle = this.#held === this.#pinned ? 0 : null;
    if (this.#held) Object.assign(this.#held, { fx: middle, fy: middle });
    this.#held = undefined;
    this.#simulation.alphaTarget(0);
  }
}
