import type { Ms } from "../../src/api/contract/records.ts";

export const second = 1000;
export const minute = 60 * second;
export const hour = 60 * minute;
export const day = 24 * hour;

/** The one clock behind every time, expiry, throttle and job. Tests set it; it goes on running then. */
export class Clock {
  #offset = 0;

  now(): Ms {
    return Date.now() + this.#offset;
  }

  set(now: Ms): void {
    this.#offset = Math.round(now) - Date.now();
  }

  reset(): void {
    this.#offset = 0;
  }
}
