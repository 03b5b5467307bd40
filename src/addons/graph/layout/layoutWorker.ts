import { isLarge } from "./heat.ts";
import type { FromWorker, ToWorker } from "./layoutMessages.ts";
import { RunningLayout } from "./RunningLayout.ts";

/** Small graphs take one step a frame: people see how they unfold. */
const frame = 16;
/** After so long a layout that tells nothing looks whether it is still wanted. */
const longestSilence = 50;

/** Lays a graph out while somebody sees it, and tells after each step where its nodes are. */
class Run {
  readonly #id: number;
  readonly #layout = new RunningLayout();
  #graph = 0;
  #isLarge = false;
  /** Nothing is told before everything is at rest. */
  #isSilent = false;
  #isPaused = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(id: number) {
    this.#id = id;
  }

  take(request: ToWorker): void {
    if (request.type === "pause") this.#isPaused = request.isPaused;
    else if (request.type === "end") this.#isPaused = true;
    else {
      if (request.type === "show") {
        this.#graph++;
        this.#isLarge = isLarge(request.graph.radii.length);
        this.#isSilent = request.isSettled;
      }
      this.#layout.take(request);
    }
    if (this.#isPaused || !this.#layout.isMoving) {
      clearTimeout(this.#timer);
      this.#timer = undefined;
    } else this.#timer ??= setTimeout(this.#step);
  }

  readonly #step = () => {
    const start = performance.now();
    do this.#layout.step();
    while (this.#isSilent && this.#layout.isMoving && performance.now() - start < longestSilence);
    const { heat, isMoving } = this.#layout;
    if (!this.#isSilent || !isMoving) {
      this.#isSilent = false;
      const places = this.#layout.places();
      const state: FromWorker = { layout: this.#id, graph: this.#graph, places, heat };
      postMessage(state, { transfer: [places.buffer] });
    }
    const wait = this.#isLarge || this.#isSilent ? 0 : Math.max(0, frame - (performance.now() - start));
    this.#timer = isMoving ? setTimeout(this.#step, wait) : undefined;
  };
}

const runs = new Map<number, Run>();

addEventListener("message", ({ data }: MessageEvent<ToWorker>) => {
  const run = runs.get(data.layout) ?? new Run(data.layout);
  runs.set(data.layout, run);
  run.take(data);
  if (data.type === "end") runs.delete(data.layout);
});
