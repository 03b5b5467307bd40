/** All times in milliseconds. */
const silenceLimit = 5 * 60_000;
/** At or below it nobody speaks. */
const silenceLevel = 0.01;
/** The first second has passed when it begins. */
const silenceCountdown = 59_000;
const callEndedCountdown = 30_000;

export type CountdownReason = "quiet" | "ended";

/** Tells when a meeting seems to be over, so that no recording goes on for hours. */
export class MeetingWatch {
  #lastSound: number;
  #countdown: { reason: CountdownReason; until: number } | null = null;

  constructor(now: number) {
    this.#lastSound = now;
  }

  /** To be told about once a second how loud it is. */
  hear(level: number, now: number): void {
    if (level > silenceLevel) {
      this.#lastSound = now;
      if (this.#countdown?.reason === "quiet") this.#countdown = null;
    }
    if (now - this.#lastSound > silenceLimit) this.#begin("quiet", now + silenceCountdown);
  }

  /** The desktop program noticed that a call goes on, or has ended. */
  followCall(isActive: boolean, now: number): void {
    if (!isActive) this.#begin("ended", now + callEndedCountdown);
    else if (this.#countdown?.reason === "ended") this.#countdown = null;
  }

  #begin(reason: CountdownReason, until: number): void {
    this.#countdown ??= { reason, until };
  }

  /** The person wants to go on. */
  keep(now: number): void {
    this.#countdown = null;
    this.#lastSound = now;
  }

  /** Whole seconds until the recording stops; null while nothing speaks for that. */
  countdown(now: number): { reason: CountdownReason; left: number } | null {
    if (!this.#countdown) return null;
    const { reason, until } = this.#countdown;
    return { reason, left: Math.max(0, Math.ceil((until - now) / 1000)) };
  }
}
