/*
 * Tiles count days by the local calendar, never by 24 hours: a day on which the clocks change is shorter or longer.
 */

/** Numbers the days one after the other, so that their differences can be taken. */
export const dayNumber = (date: Date): number =>
  new Date(0).setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;

/** How many days the second date lies after the first, whatever the time of day. */
export const dayDifference = (from: Date, to: Date): number => dayNumber(to) - dayNumber(from);

/** The beginning of the day that many days later. */
export const dayAfter = (date: Date, days: number): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

/** The date that many days later, at the same time of day. */
export function shiftDays(date: Date, days: number): Date {
  const shifted = new Date(date);
  shifted.setDate(date.getDate() + days);
  return shifted;
}

/** A stretch of time without its end. */
export interface Span {
  start: Date;
  end: Date;
}

export const isWithin = (date: Date, { start, end }: Span): boolean => date >= start && date < end;

/** The week, month or year that lies so many before the present one. Weeks begin on Monday. */
export function periodRange(now: Date, unit: string, back: number): Span {
  const [year, month] = [now.getFullYear(), now.getMonth()];
  if (unit === "week") {
    const monday = -((now.getDay() + 6) % 7) - 7 * back;
    return { start: dayAfter(now, monday), end: dayAfter(now, monday + 7) };
  }
  if (unit === "year") return { start: new Date(year - back, 0), end: new Date(year - back + 1, 0) };
  return { start: new Date(year, month - back), end: new Date(year, month - back + 1) };
}
