import { prefersReducedMotion } from "../../ui/motion.ts";

/** The point of the map in the middle of the drawing, and how much it is enlarged. */
export interface MapView {
  x: number;
  y: number;
  k: number;
}

export const closestZoom = 5;

export function easeInOutCubic(t: number): number {
  return t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2;
}

/** Moves over the map. Nothing is drawn anew for that: whoever shows the map shifts and scales the drawing. */
export class MapCamera {
  readonly #apply: (view: MapView) => void;
  #frame = 0;
  view: MapView = { x: 0, y: 0, k: 1 };

  constructor(apply: (view: MapView) => void) {
    this.#apply = apply;
  }

  show(view: MapView): void {
    this.view = view;
    this.#apply(view);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
  }

  /** Goes there at an even pace of zooming. */
  moveTo(target: MapView, duration: number, then = () => {}): void {
    this.stop();
    if (prefersReducedMotion()) {
      this.show(target);
      then();
      return;
    }
    const { x, y, k } = this.view;
    const start = performance.now();
    const step = (now: number) => {
      const t = Math.min(1, Math.max(0, now - start) / duration);
      const e = easeInOutCubic(t);
      this.show({
        x: x + (target.x - x) * e,
        y: y + (target.y - y) * e,
        k: k * (target.k / k) ** e,
      });
      if (t < 1) this.#frame = requestAnimationFrame(step);
      else then();
    };
    this.#frame = requestAnimationFrame(step);
  }

  /** Shifts the drawing by so many pixels. */
  pan(dx: number, dy: number): void {
    const { x, y, k } = this.view;
    this.show({ x: x - dx / k, y: y - dy / k, k });
  }

  /** Zooms about a place, given in pixels from the middle of the drawing: what is there stays there. */
  zoom(factor: number, [dx, dy]: readonly [number, number], leastZoom: number): void {
    const { x, y, k } = this.view;
    const next = Math.min(closestZoom, Math.max(leastZoom, k * factor));
    this.show({ x: x + dx / k - dx / next, y: y + dy / k - dy / next, k: next });
  }
}
