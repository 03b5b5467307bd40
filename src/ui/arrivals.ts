import { createContext, type RefObject, useLayoutEffect, useState } from "react";

/** After so long the parts of a slow network come one by one, and the words can be read meanwhile. */
const longestWait = 1000;

/** The parts of an area that are drawn already and still wait for their code. */
class Arrivals {
  readonly #missing = new Set<symbol>();
  #show = () => {};

  /** To be called by a part that has nothing to show yet; the answer ends its wait. */
  readonly wait = (): (() => void) => {
    const part = Symbol();
    this.#missing.add(part);
    return () => {
      this.#missing.delete(part);
      // What has come may itself wait for something.
      queueMicrotask(() => this.#missing.size === 0 && this.#show());
    };
  };

  /** Keeps the area out of sight while something is missing; it takes the focus all the same. */
  hold(area: HTMLElement | null): (() => void) | undefined {
    if (!area || this.#missing.size === 0) return undefined;
    const timer = setTimeout(() => this.#show(), longestWait);
    this.#show = () => {
      clearTimeout(timer);
      area.style.opacity = "";
      this.#show = () => {};
    };
    area.style.opacity = "0";
    return this.#show;
  }
}

export const ArrivalsContext = createContext<Arrivals | null>(null);

/**
 * Lets an area that is drawn for the first time appear as a whole: lazy parts that come a moment later would push
 * away what somebody has begun to read. The answer is for the context around what stands in the area.
 */
export function useArrivals(area: RefObject<HTMLElement | null>): Arrivals {
  const [arrivals] = useState(() => new Arrivals());
  useLayoutEffect(() => arrivals.hold(area.current), [arrivals, area]);
  return arrivals;
}
