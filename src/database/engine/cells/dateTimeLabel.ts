import { hasTimeOfDay, timeLabel } from "../../../model/dateValues.ts";

/** A computed moment as people read it; midnight is taken for a day without a time. */
export function dateTimeLabel(date: Date): string {
  // The formatter refuses what is no date.
  if (Number.isNaN(date.getTime())) return "";
  const day = date.toLocaleDateString(undefined, { month: "long", day: "numeric", year: "numeric" });
  return hasTimeOfDay(date) ? `${day} ${timeLabel(date)}` : day;
}
