import { rememberByText } from "../../../../formula/rememberByText.ts";
import { hasTime, parseDateValue, parseLocalDateTime } from "../../../../model/dateValues.ts";
import type { Row } from "../../../../model/records.ts";
import { dayNumber } from "../dates/calendarDays.ts";

/** A date as a cell stores it, in local time. */
export interface RowDate {
  start: Date;
  startDay: number;
  /** Only for ranges. */
  end?: Date;
  /** That of the start where there is no end. */
  lastDay: number;
  /** Whether it begins at a time of day. */
  timed: boolean;
}

const readDate = rememberByText((text): RowDate | null => {
  const date = parseDateValue(text);
  if (!date) return null;
  const start = parseLocalDateTime(date.start);
  const startDay = dayNumber(start);
  const timed = hasTime(date.start);
  const end = date.end === undefined ? undefined : parseLocalDateTime(date.end);
  // A range that was written the wrong way round is the day it begins on.
  if (!end || end < start) return { start, startDay, lastDay: startDay, timed };
  return { start, startDay, end, lastDay: dayNumber(end), timed };
});

/** The date in a cell; null for a cell that holds none. */
export function rowDate(row: Row, dateId: string | undefined): RowDate | null {
  const cell = row.cells[dateId ?? ""];
  return typeof cell === "string" && cell !== "" ? readDate(cell) : null;
}
