import type { Ms } from "../../src/api/contract/records.ts";
import { ApiError } from "./apiError.ts";
import { type Clock, day, hour, minute, second } from "./clock.ts";

const rules = {
  /** Wrong passwords, proofs, links and codes. */
  triesForAccount: { times: 10, within: 15 * minute },
  triesFromAddress: { times: 100, within: 15 * minute },
  /** Mails that somebody else can set off, for each receiving address. */
  mailsToAddress: { times: 5, within: hour },
  invitationsByPerson: { times: 200, within: day },
  /** Open look-ups of secrets, for each client address. */
  lookupsFromAddress: { times: 60, within: minute },
  signupsFromAddress: { times: 60, within: minute },
  uploadsByPerson: { times: 1500, within: 10 * minute },
} satisfies Record<string, { times: number; within: Ms }>;

export type ThrottleRule = keyof typeof rules;

/** Counts what may happen only so often, in memory. */
export class Throttles {
  #clock: Clock;
  #counts = new Map<string, { count: number; endsAt: Ms }>();

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  /** Counts one more; throws "slow_down" when it is one too many. */
  take(rule: ThrottleRule, key: string): void {
    const { times, within } = rules[rule];
    const now = this.#clock.now();
    const name = `${rule} ${key}`;
    const present = this.#counts.get(name);
    const entry = present && present.endsAt > now ? present : { count: 0, endsAt: now + within };
    if (entry.count >= times) throw new ApiError("slow_down", Math.ceil((entry.endsAt - now) / second));
    entry.count++;
    this.#counts.set(name, entry);
  }

  /** Takes one back that turned out not to count, such as a right password. */
  giveBack(rule: ThrottleRule, key: string): void {
    const entry = this.#counts.get(`${rule} ${key}`);
    if (entry && entry.count > 0) entry.count--;
  }

  cleanUp(): void {
    const now = this.#clock.now();
    for (const [name, entry] of this.#counts) if (entry.endsAt <= now) this.#counts.delete(name);
  }

  reset(): void {
    this.#counts.clear();
  }
}
