import { formatLocalDay } from "../../../model/dateValues.ts";
import type { Column, DatabaseBlock, Row } from "../../../model/records.ts";
import { dateInCell } from "../../engine/reading/readDate.ts";

/** The date property by which the rows lie on the calendar. */
export function calendarProperty({ columns, calendarColumnId }: DatabaseBlock): Column | undefined {
  const dates = columns.filter(({ type }) => type === "date");
  return dates.find(({ id }) => id === calendarColumnId) ?? dates[0];
}

/** The days of the weeks that show a month, given its first day: five weeks, or six when it needs them. */
export function calendarDays(month: Date): Date[] {
  const [year, index] = [month.getFullYear(), month.getMonth()];
  const start = 1 - month.getDay();
  const days = Array.from({ length: 42 }, (_unused, day) => new Date(year, index, start + day));
  return days[35]?.getMonth() === index ? days : days.slice(0, 35);
}

export const monthFrom = (month: Date, step: number) =>
  new Date(month.getFullYear(), month.getMonth() + step, 1);

/** The rows of each day, by its local date as "YYYY-MM-DD". A span of days stands on its first one. */
export function rowsByDay(rows: readonly Row[], property: Column): ReadonlyMap<string, readonly Row[]> {
  const days = new Map<string, Row[]>();
  for (const row of rows) {
    const cell = row.cells[property.id];
    const start = typeof cell === "string" && cell ? dateInCell(cell) : null;
    if (!start || Number.isNaN(start.getTime())) continue;
    const day = formatLocalDay(start);
    const others = days.get(day);
    if (others) others.push(row);
    else days.set(day, [row]);
  }
  return days;
}
