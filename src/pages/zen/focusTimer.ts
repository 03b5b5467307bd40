/** A stretch of focused writing and the break behind it. Times are in milliseconds since the epoch. */
export interface FocusTimer {
  phase: "off" | "focus" | "break" | "done";
  /** The length of the stretch, also during its break. */
  minutes: number;
  startedAt: number;
  endsAt: number;
}

export const focusTimerOff: FocusTimer = { phase: "off", minutes: 0, startedAt: 0, endsAt: 0 };
export const focusTimerPresets = [0, 25, 50, 90] as const;

const minute = 60_000;

export function startFocusTimer(minutes: number, now = Date.now()): FocusTimer {
  if (minutes <= 0) return focusTimerOff;
  return { phase: "focus", minutes, startedAt: now, endsAt: now + minutes * minute };
}

export const breakMinutes = (minutes: number): number => Math.max(5, Math.round(minutes / 5));

/** The same stretch, with a later end. */
export const lengthened = (timer: FocusTimer, minutes: number): FocusTimer => ({
  ...timer,
  minutes,
  endsAt: timer.startedAt + minutes * minute,
});

/** What follows when the time of a phase is over. */
export function nextPhase(timer: FocusTimer, now = Date.now()): FocusTimer {
  if (timer.phase !== "focus") return { ...timer, phase: "done" };
  const endsAt = now + breakMinutes(timer.minutes) * minute;
  return { ...timer, phase: "break", startedAt: now, endsAt };
}

export const isRunning = ({ phase }: FocusTimer): boolean => phase === "focus" || phase === "break";

/** Whole minutes since a moment. */
export const minutesSince = (start: number, now = Date.now()): number =>
  Math.max(0, Math.floor((now - start) / minute));

/** The time left in a phase, such as "4:09" or "90:00". */
export function timeLeft({ endsAt }: FocusTimer, now = Date.now()): string {
  const seconds = Math.max(0, Math.ceil((endsAt - now) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

/** How much of a phase is left, from 1 to 0. */
export function shareLeft({ startedAt, endsAt }: FocusTimer, now = Date.now()): number {
  return Math.min(1, Math.max(0, (endsAt - now) / (endsAt - startedAt)));
}
