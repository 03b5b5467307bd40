/*
 * Rounds the age of a time to minutes or hours, and gives a localized date from 23.5 hours on.
 */
import type { Time } from "../../model/records.ts";

/** When something was last edited, as a short sentence. */
export function editedAgo(time: Time, now: Time = Date.now()): string {
  const minutes = Math.round((now - time) / 60_000);
  // A time ahead of now gives a negative count and ends here too.
  if (minutes < 1) return "Edited just now";
  if (minutes < 60) return `Edited ${minutes}m ago`;
  const hours = Math.round((now - time) / 3_600_000);
  if (hours < 24) return `Edited ${hours}h ago`;
  const date = new Date(time).toLocaleDateString(undefined, {
    month: "short",
    day: "numeric",
    year: "numeric",
  });
  return `Edited ${date}`;
}
