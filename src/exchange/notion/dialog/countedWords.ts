import type { Time } from "../../../model/records.ts";

/** "1 page", "12 pages". */
export function pluralize(count: number, noun: string, plural = `${noun}s`): string {
  return `${count.toLocaleString()} ${count === 1 ? noun : plural}`;
}

/** The time until then in minutes and seconds, "1:05". */
export function formatCountdown(time: Time, now = Date.now()): string {
  const seconds = Math.max(0, Math.ceil((time - now) / 1000));
  return `${Math.floor(seconds / 60)}:${`${seconds % 60}`.padStart(2, "0")}`;
}
