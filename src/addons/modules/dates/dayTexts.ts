import { dayNumber } from "../../../database/engine/modules/dates/calendarDays.ts";
import type { DueItem } from "../../../database/engine/modules/moduleResult.ts";
import { moduleStrings as strings } from "../../../database/engine/modules/moduleTexts.ts";
import { timeLabel } from "../../../model/dateValues.ts";

/* Dates as the browser writes them. That takes it longer than all else in a tile, and tiles repeat them. */

const written = new Map<string, string>();
const mostWritten = 1000;

function remembered(key: string, write: () => string): string {
  let text = written.get(key);
  if (text === undefined) {
    text = write();
    if (written.size === mostWritten) written.clear();
    written.set(key, text);
  }
  return text;
}

const dateText = (date: Date, style: Intl.DateTimeFormatOptions) =>
  remembered(`${style.weekday} ${style.month} ${dayNumber(date)}`, () =>
    date.toLocaleDateString(undefined, style),
  );

export const shortDate = (date: Date): string =>
  dateText(date, { weekday: "short", day: "numeric", month: "short" });

export const longDate = (date: Date): string =>
  dateText(date, { weekday: "long", day: "numeric", month: "long" });

/** One letter for most languages. */
export const weekdayLetter = (date: Date): string => dateText(date, { weekday: "narrow" });

const timeText = (date: Date) => remembered(`${date.getHours()}:${date.getMinutes()}`, () => timeLabel(date));

/** What is said of something on its own day. */
export function timeOnItsDay({ status, timed, when }: DueItem): string {
  if (status === "in-progress") return strings.inProgress;
  return timed ? timeText(when) : "";
}
