import { restingHeat } from "./heat.ts";
import type { FromWorker, LayoutRequest, LayoutState, ToWorker } from "./layoutMessages.ts";
import LayoutWorker from "./layoutWorker.ts?worker&inline";

interface Placed {
  x: number;
  y: number;
}

/** A step of a large graph takes its time: the nodes are on their way for so long at most. */
const longestWay = 250;
const shortestWay = 12;

/** One worker for all graphs of the window, as long as there is one. */
let worker: Worker | undefined;
const followers = new Map<number, LayoutFollower>();
let lastId = 0;

function workerOfAll(): Worker {
  if (worker) return worker;
  worker = new LayoutWorker();
  worker.addEventListener("message", ({ data }: MessageEvent<FromWorker>) =>
    followers.get(data.layout)?.arrive(data),
  );
  return worker;
}

/** Moves nodes to where the forces in the worker have them, evenly from one step to the next. */
export class LayoutFollower {
  readonly #id = ++lastId;
  readonly #onNews: () => void;
  #graph = 0;
  #nodes: readonly Placed[] = [];
  #to: Float32Array | undefined;
  #arrived = 0;
  #way = shortestWay;
  /** The worker tells nothing before the layout is at rest, which is then shown at once. */
  isWaiting = false;
  #held: (Placed & { node: Placed }) | undefined;
  /** How much still moves: 1 at first, and nothing below 0.002. */
  heat = 0;

  /** Is told of each step; `advance` then moves the nodes there. */
  constructor(onNews: () => void) {
    this.#onNews = onNews;
    followers.set(this.#id, this);
  }

  /** Lays out these nodes. They stay where they are until the worker has moved them. */
  show(nodes: readonly Placed[], request: Extract<LayoutRequest, { type: "show" }>): void {
    this.#nodes = nodes;
    this.#to = undefined;
    this.#held = undefined;
    this.#graph++;
    this.isWaiting = request.isSettled;
    this.ask(request);
  }

  ask(request: LayoutRequest): void {
    if ("heat" in request) this.heat = Math.max(this.heat, request.heat);
    workerOfAll().postMessage({ ...request, layout: this.#id } satisfies ToWorker);
  }

  hold(index: number, x: number, y: number): void {
    const node = this.#nodes[index];
    if (node) this.#held = { node, x, y };
    this.ask({ type: "hold", node: index, x, y });
  }

  release(): void {
    this.#held = undefined;
    this.ask({ type: "release" });
  }

  arrive({ graph, places, heat }: LayoutState): void {
    if (graph !== this.#graph) return;
    const now = performance.now();
    this.heat = heat;
    this.#way = this.isWaiting ? 0 : Math.min(longestWay, Math.max(shortestWay, now - this.#arrived));
    this.isWaiting = false;
    this.#arrived = now;
    this.#to = places;
    this.#onNews();
  }

  get isAtRest(): boolean {
    return !this.#to && !this.#held && this.heat <= restingHeat;
  }

  /**
   * Moves the nodes on by one frame, and answers whether it did. They arrive when the next step is due; where
   * steps come faster than frames, they nearly do so at once.
   */
  advance(time: number, passed: number): boolean {
    const to = this.#to;
    if (to) {
      const left = this.#way && Math.max(0, this.#arrived + this.#way - time);
      const share = left === 0 ? 1 : passed / (passed + left);
      for (const [index, node] of this.#nodes.entries()) {
        node.x += ((to[2 * index] as number) - node.x) * share;
        node.y += ((to[2 * index + 1] as number) - node.y) * share;
      }
      if (left === 0) this.#to = undefined;
    }
    // What somebody drags stays under the pointer.
    if (this.#held) Object.assign(this.#held.node, { x: this.#held.x, y: this.#held.y });
    return to !== undefined;
  }

  end(): void {
    worker?.postMessage({ type: "end", layout: this.#id } satisfies ToWorker);
    followers.delete(this.#id);
    if (followers.size > 0) return;
    worker?.terminate();
    worker = undefined;
  }
}
