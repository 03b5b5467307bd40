import type { Ms } from "../../src/api/contract/records.ts";
import type { Clock } from "./clock.ts";
import type { ServerLog } from "./serverLog.ts";

interface Job {
  name: string;
  every: Ms;
  dueAt: Ms;
  run: () => void | Promise<void>;
}

/** Work that comes round again. A job first runs as soon as the server is up. */
export class Jobs {
  #clock: Clock;
  #log: ServerLog;
  #jobs: Job[] = [];
  #running: Promise<void> | null = null;
  #timer: NodeJS.Timeout | null = null;

  constructor(clock: Clock, log: ServerLog) {
    this.#clock = clock;
    this.#log = log;
  }

  add(name: string, every: Ms, run: Job["run"]): void {
    this.#jobs.push({ name, every, dueAt: 0, run });
  }

  start(): void {
    this.#timer = setInterval(() => void this.runDue(), 1000);
    void this.runDue();
  }

  /** Resolves when everything that is due now has run. */
  async runDue(): Promise<void> {
    // A round under way began before whatever made this caller ask.
    await this.#running;
    this.#running ??= this.#runRound().finally(() => {
      this.#running = null;
    });
    await this.#running;
  }

  async stop(): Promise<void> {
    if (this.#timer) clearInterval(this.#timer);
    await this.#running;
  }

  async #runRound(): Promise<void> {
    for (const job of this.#jobs) {
      if (job.dueAt > this.#clock.now()) continue;
      job.dueAt = this.#clock.now() + job.every;
      try {
        await job.run();
      } catch (error) {
        this.#log.failure(`job ${job.name}`, error);
      }
    }
  }

  /** Makes every job due, after the clock was set back. */
  reset(): void {
    for (const job of this.#jobs) job.dueAt = 0;
  }
}
