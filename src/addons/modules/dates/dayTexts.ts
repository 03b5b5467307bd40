import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { timeLabel } from "../../../model/dateValues.ts";

/* Dates as the browser writes them. */

export const shortDate = (date: Date): string =>
  date.toLocaleDateString(undefined, { weekday: "short", day: "numeric", month: "short" });

export const longDate = (date: Date): string =>
  date.toLocaleDateString(undefined, { weekday: "long", day: "numeric", month: "long" });

/** What is said of something on its own day. */
export function timeOnItsDay({ status, timed, when }: DueItem): string {
  if (status === "in-progress") return strings.inProgress;
  return timed ? timeLabel(when) : "";
}
