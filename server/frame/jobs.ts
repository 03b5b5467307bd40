import type { Ms } from "../../src/api/contract/records.ts";
import type { Clock } from "./clock.ts";
import type { ServerLog } from "./serverLog.ts";

interface Job {
  name: string;
  every: Ms;
  dueAt: Ms;
  run: () => void | Promise<void>;
  /** It deletes what is too old, and therefore waits for a time that can be believed. */
  isCleanUp: boolean;
  /** Ends with the last run that was begun. */
  running: Promise<void>;
}

/** Work that comes round again, each for itself: a long one keeps no other waiting. */
export class Jobs {
  #clock: Clock;
  #log: ServerLog;
  #jobs: Job[] = [];
  #timer: NodeJS.Timeout | null = null;
  /** Long jobs look at this between their turns: closing the server waits for them. */
  isStopping = false;

  constructor(clock: Clock, log: ServerLog) {
    this.#clock = clock;
    this.#log = log;
  }

  /** A job first runs as soon as the server is up. */
  add(name: string, every: Ms, run: Job["run"]): void {
    this.#jobs.push({ name, every, dueAt: 0, run, isCleanUp: false, running: Promise.resolve() });
  }

  /** For work that deletes what is too old: a clock that runs ahead for a moment would take everything along. */
  addCleanUp(name: string, every: Ms, run: Job["run"]): void {
    this.#jobs.push({ name, every, dueAt: 0, run, isCleanUp: true, running: Promise.resolve() });
  }

  start(): void {
    this.#timer = setInterval(() => void this.runDue(), 1000);
    void this.runDue();
  }

  /** Resolves when everything that is due now has run, and whatever was under way. */
  async runDue(): Promise<void> {
    const now = this.#clock.now();
    const isTrusted = this.#clock.isTrusted();
    for (const job of this.#jobs) {
      // Further away than its interval a time was noted before the clock was set back.
      if (job.dueAt > now && job.dueAt <= now + job.every) continue;
      if (job.isCleanUp && !isTrusted) continue;
      job.dueAt = now + job.every;
      // A run under way began before whatever made this caller ask.
      job.running = job.running.then(() => this.#run(job));
    }
    await this.#allRun();
  }

  async stop(): Promise<void> {
    this.isStopping = true;
    if (this.#timer) clearInterval(this.#timer);
    await this.#allRun();
  }

  async #allRun(): Promise<void> {
    await Promise.all(this.#jobs.map(({ running }) => running));
  }

  async #run({ name, run }: Job): Promise<void> {
    if (this.isStopping) return;
    try {
      await run();
    } catch (error) {
      this.#log.failure(`job ${name}`, error);
    }
  }

  /** Makes every job due, after the clock was set back. */
  reset(): void {
    for (const job of this.#jobs) job.dueAt = 0;
  }
}
