/*
 * Puts a time into short words, rounding to minutes, hours and days in turn, and gives the date
 * from 30 days on.
 */
import type { Time } from "../../../model/records.ts";

export function graphTimeAgo(time: Time, now = Date.now()): string {
  const minutes = Math.round((now - time) / 60_000);
  // A time that lies ahead gives a negative number and ends here too.
  if (minutes < 1) return "just now";
  if (minutes < 60) return `${minutes} min ago`;
  // Rounds what is already rounded: 89.6 minutes become 90, and 90 / 60 = 1.5 becomes 2 h.
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} h ago`;
  const days = Math.round(hours / 24);
  if (days < 30) return `${days} d ago`;
  return new Date(time).toLocaleDateString(undefined, { day: "numeric", month: "short", year: "numeric" });
}
