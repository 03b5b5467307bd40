import type { Ms } from "../../src/api/contract/records.ts";

export const second = 1000;
export const minute = 60 * second;
export const hour = 60 * minute;
export const day = 24 * hour;

/** What a clock may be off its even course between two looks at it. */
const mostDrift = 10 * second;
/** After a start or a jump nobody knows yet whether the time is right: the network may still set it. */
const trustedAfter = 10 * minute;

/** The one clock behind every time, expiry, throttle and job. Tests set it; it goes on running then. */
export class Clock {
  #offset = 0;
  /** How far the time of day was ahead of the machine's own count, which nobody sets. */
  #lead = Date.now() - performance.now();
  #evenSince = performance.now();
  #isSet = false;

  now(): Ms {
    return Date.now() + this.#offset;
  }

  set(now: Ms): void {
    this.#offset = Math.round(now) - Date.now();
    this.#isSet = true;
  }

  reset(): void {
    this.#offset = 0;
  }

  /** Whether the time can be believed when it says that something is too old. To be asked all the time. */
  isTrusted(): boolean {
    const count = performance.now();
    const lead = Date.now() - count;
    if (Math.abs(lead - this.#lead) > mostDrift) this.#evenSince = count;
    this.#lead = lead;
    return this.#isSet || count - this.#evenSince >= trustedAfter;
  }
}
