import type { ScreenPoint } from "../graphTypes.ts";

/** The point of the graph in the middle of the canvas, and how many pixels a unit of it takes. */
export interface CameraPlace {
  x: number;
  y: number;
  k: number;
}

/** What has to be seen, in units of the graph. */
export interface Bounds {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const farthest = 0.05;
const closest = 8;
/** Stays free on each side when all is shown: tools and legend lie there. */
const margin = 60;

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** Zooming is even when each moment enlarges by the same factor. */
const between = (from: CameraPlace, to: CameraPlace, share: number): CameraPlace => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
  k: from.k * (to.k / from.k) ** share,
});

/** Looks at a graph. Times are those of animation frames, in milliseconds. */
export class GraphCamera {
  place: CameraPlace = { x: 0, y: 0, k: 1 };
  /** Of the canvas, in CSS pixels. */
  width = 1;
  height = 1;
  #flight: { from: CameraPlace; to: CameraPlace; start: number; duration: number } | null = null;
  /** How fast it glides on after a push, in pixels a millisecond. */
  #glide = { x: 0, y: 0 };

  get isFlying(): boolean {
    return this.#flight !== null;
  }

  toGraph({ x, y }: ScreenPoint): ScreenPoint {
    const { place } = this;
    return { x: (x - this.width / 2) / place.k + place.x, y: (y - this.height / 2) / place.k + place.y };
  }

  toScreen({ x, y }: ScreenPoint): ScreenPoint {
    const { place } = this;
    return { x: (x - place.x) * place.k + this.width / 2, y: (y - place.y) * place.k + this.height / 2 };
  }

  /** From where everything within the bounds is seen. */
  placeFor({ left, top, right, bottom }: Bounds): CameraPlace {
    const k = Math.min(
      (this.width - 2 * margin) / (right - left || 1),
      (this.height - 2 * margin) / (bottom - top || 1),
    );
    return { x: (left + right) / 2, y: (top + bottom) / 2, k: within(k, 0.08, 2.2) };
  }

  stop(): void {
    this.#flight = null;
    this.#glide = { x: 0, y: 0 };
  }

  jumpTo(place: CameraPlace): void {
    this.stop();
    this.place = place;
  }

  flyTo(to: CameraPlace, duration: number, now: number): void {
    this.stop();
    this.#flight = { from: this.place, to, start: now, duration };
  }

  /** Comes closer to a place that moves itself. */
  follow(place: CameraPlace, passed: number): void {
    this.place = between(this.place, place, Math.min(1, passed / 160));
  }

  /** Enlarges about a point of the canvas: what is there stays there. */
  zoomAt(point: ScreenPoint, factor: number): void {
    this.place = this.zoomed(point, factor);
  }

  zoomed(point: ScreenPoint, factor: number): CameraPlace {
    const { x, y, k } = this.place;
    const [dx, dy] = [point.x - this.width / 2, point.y - this.height / 2];
    const next = within(k * factor, farthest, closest);
    return { x: x + dx / k - dx / next, y: y + dy / k - dy / next, k: next };
  }

  /** Shifts what is seen by so many pixels. */
  pan(dx: number, dy: number): void {
    const { x, y, k } = this.place;
    this.place = { x: x - dx / k, y: y - dy / k, k };
  }

  /** Glides on at a pace in pixels a millisecond. */
  push(pace: ScreenPoint): void {
    this.#glide = pace;
  }

  /** One frame of a flight or of gliding; answers whether it moved. */
  advance(now: number, passed: number): boolean {
    if (this.#flight) {
      const { from, to, start, duration } = this.#flight;
      const share = within((now - start) / duration, 0, 1);
      this.place = between(from, to, 1 - (1 - share) ** 3);
      if (share === 1) this.#flight = null;
      return true;
    }
    const { x, y } = this.#glide;
    if (Math.abs(x) + Math.abs(y) <= 0.02) return false;
    this.pan(x * passed, y * passed);
    const slower = 0.92 ** (passed / 16);
    this.#glide = { x: x * slower, y: y * slower };
    return true;
  }
}
