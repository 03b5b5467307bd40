import { ApiError, isOfflineError } from "../../api/apiError.ts";
import type { SyncState } from "../../store/syncContract.ts";
import type { SyncTiming } from "./syncTiming.ts";

type Task = "pull" | "push" | "pictures";

interface TaskHandler {
  pull(): Promise<void>;
  push(): Promise<void>;
  /** Whether a pull must be finished before anything is pushed. */
  mustPull(): boolean;
  /** The server refused for want of a right (403), or the workspace is gone (404). */
  onRefused(status: 403 | 404): void;
  /** A task ended, well or not. */
  onTurn(): void;
}

/**
 * Lets pulls and pushes take turns, so that every answer is merged against exactly what the server had
 * taken before it. A task asked for while another runs comes next; failed ones are tried again, less and
 * less often.
 */
export class TaskTurns {
  readonly #handler: TaskHandler;
  readonly #timing: SyncTiming;
  readonly #due = { pull: false, push: false };
  #working: Promise<void> | null = null;
  readonly #failures = new Map<Task, { state: SyncState; detail?: string }>();
  #retries = 0;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  #hasEnded = false;

  constructor(handler: TaskHandler, timing: SyncTiming) {
    this.#handler = handler;
    this.#timing = timing;
  }

  /** What keeps the workspace from being in step; the answer of a server says more than its silence. */
  get failure(): { state: SyncState; detail?: string } | undefined {
    const failures = [...this.#failures.values()];
    return failures.find(({ state }) => state === "error") ?? failures[0];
  }

  /** Resolves when nothing is due any more. */
  ask(...tasks: ("pull" | "push")[]): Promise<void> {
    for (const task of tasks) this.#due[task] = true;
    this.#working ??= this.#work();
    return this.#working;
  }

  async #work(): Promise<void> {
    // Lets `#working` be set before anything else happens.
    await null;
    try {
      for (let task = this.#next(); task; task = this.#next()) {
        this.#due[task] = false;
        await this.attempt(task, this.#handler[task]);
        this.#handler.onTurn();
      }
    } finally {
      this.#working = null;
      this.#handler.onTurn();
    }
  }

  #next(): "pull" | "push" | null {
    if (!this.#hasEnded && (this.#due.pull || (this.#due.push && this.#handler.mustPull()))) return "pull";
    return this.#due.push ? "push" : null;
  }

  async attempt(task: Task, run: () => Promise<void>): Promise<void> {
    try {
      await run();
      this.#failures.delete(task);
      if (this.#failures.size === 0) this.#retries = 0;
    } catch (error) {
      if (!this.#hasEnded) this.#fail(task, error);
    }
  }

  #fail(task: Task, error: unknown): void {
    if (error instanceof ApiError && (error.status === 403 || error.status === 404)) {
      this.#handler.onRefused(error.status);
      return;
    }
    if (error instanceof ApiError && !isOfflineError(error)) {
      this.#failures.set(task, { state: "error", detail: error.message });
      if (task === "pull" && this.#handler.mustPull()) this.#due.push = false;
    } else {
      this.#failures.set(task, { state: "offline" });
      // The other task would only run into the same wall.
      this.#due.pull = false;
      this.#due.push = false;
    }
    // Only a reload helps a page whose form is too old.
    if (error instanceof ApiError && error.code === "outdated") return;
    const pause = Math.min(this.#timing.longestRetry, this.#timing.firstRetry * 2 ** this.#retries++);
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(() => void this.ask("pull", "push"), pause);
  }

  /** The network is back: the next failure is tried again soon. */
  startAnew(): void {
    this.#retries = 0;
  }

  /** A right is back: what was refused for want of it counts no longer. */
  forgetFailures(): void {
    this.#failures.clear();
  }

  /** Nothing is pulled or tried again from now on; a last push may still be asked for. */
  end(): void {
    this.#hasEnded = true;
    this.#due.push = false;
    clearTimeout(this.#retryTimer);
  }
}
