import type { FocusSessionSummary } from "../../seams/focusSession.ts";
import {
  type FocusTimer,
  focusTimerOff,
  focusTimerPresets,
  isRunning,
  lengthened,
  minutesSince,
  nextPhase,
  startFocusTimer,
} from "./focusTimer.ts";
import { nextInCycle } from "./zenSettings.ts";

const usualMinutes = focusTimerPresets[1];

interface SessionEvents {
  /** A stretch or a break ran out. */
  onPhaseEnd(): void;
  /** A stretch of at least a minute is over. */
  onFocusEnd(summary: FocusSessionSummary): void;
}

/** The focus timer of one visit to Zen, and what was written while it ran. */
export class FocusSession {
  readonly #events: SessionEvents;
  readonly #listeners = new Set<() => void>();
  #timer: FocusTimer;
  #pageId: string;
  /** The blocks edited since the stretch began, by page. */
  #edited: Map<string, Set<string>>;

  constructor(pageId: string, minutes: number, events: SessionEvents) {
    this.#events = events;
    this.#pageId = pageId;
    this.#edited = new Map([[pageId, new Set()]]);
    this.#timer = startFocusTimer(minutes);
  }

  timer = (): FocusTimer => this.#timer;

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #set(timer: FocusTimer): void {
    this.#timer = timer;
    for (const listener of [...this.#listeners]) listener();
  }

  moveTo(pageId: string): void {
    this.#pageId = pageId;
    if (!this.#edited.has(pageId)) this.#edited.set(pageId, new Set());
  }

  noteEdit(blockId: string): void {
    this.#edited.get(this.#pageId)?.add(blockId);
  }

  /** Begins a new stretch; 0 minutes turn the timer off. */
  restart(minutes: number): void {
    this.end();
    this.#forgetEdits();
    this.#set(startFocusTimer(minutes));
  }

  /** The timer button: the running stretch becomes longer until the longest, which ends it. */
  press(): void {
    const timer = this.#timer;
    const minutes =
      timer.phase === "focus" ? nextInCycle<number>(focusTimerPresets, timer.minutes) : usualMinutes;
    if (timer.phase === "focus" && minutes > 0) this.#set(lengthened(timer, minutes));
    else this.restart(minutes);
  }

  dismiss(): void {
    this.#set(focusTimerOff);
  }

  /** Goes on to the next phase when the time of this one is over. */
  tick(now = Date.now()): void {
    const timer = this.#timer;
    if (!isRunning(timer) || now < timer.endsAt) return;
    this.#events.onPhaseEnd();
    this.end(true);
    this.#set(nextPhase(timer, now));
  }

  /** Tells of the stretch that runs now, if there is one. */
  end(completed = false): void {
    const { phase, minutes: planned, startedAt } = this.#timer;
    if (phase !== "focus") return;
    const minutes = completed ? planned : minutesSince(startedAt);
    const pages = Object.fromEntries(Array.from(this.#edited, ([id, blocks]) => [id, [...blocks]]));
    this.#forgetEdits();
    if (minutes >= 1) this.#events.onFocusEnd({ minutes, completed, pages });
  }

  #forgetEdits(): void {
    this.#edited = new Map([[this.#pageId, new Set()]]);
  }
}
